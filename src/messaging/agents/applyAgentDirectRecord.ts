/*
 * Merges the record of an Agent chat with the stored one, passes its conversation to Messages and
 * then stores the result among the Agents. A record is refused if the owner's scope is no longer
 * current or if a newer change has been announced. Once it is stored, the commands that it settles
 * are completed.
 */
import { isAgentDirect } from '../conversationList';
import { useImStore } from '../imStore';
import type { AgentDirect } from '../wire/agents';
import { completeDirectCommands } from './agentCommandLedger';
import { agentDirectSendGate } from './agentDirectSendGate';
import { mergeAgentDirectConversation, mergeAgentDirectRecords } from './agentRecords';
import { type AgentOwnerScope, isAgentOwnerScopeCurrent } from './agentScope';
import type { GetAgents, SetAgents } from './agentState';
import { pendingDirectInvalidations, satisfiesDirect } from './ownerInvalidations';
import { writeChecked } from './writeDefinition';

/** Stores a record in both stores or in neither, because the conversation and the consent given in it must match. */
export function applyAgentDirectRecord(
  set: SetAgents,
  get: GetAgents,
  scope: AgentOwnerScope,
  incoming: AgentDirect,
): boolean {
  const { id } = incoming.conversation;
  const isCurrent = () => isAgentOwnerScopeCurrent(scope, get().ownerId);
  if (!isCurrent() || !satisfiesDirect(incoming)) return false;

  let isApplied = false;
  const isConsistent = writeChecked(set, () => {
    const merged = mergeAgentDirectRecords(get().directByConversation[id], incoming);
    const im = useImStore.getState();
    if (!im.admitAgentDirectConversation(scope.session, merged.conversation)) return;
    // Read again, because `im` is a snapshot from before the admission.
    const shown = useImStore.getState().conversations[id];
    if (!isAgentDirect(shown)) return;
    const conversation = mergeAgentDirectConversation(shown, merged.conversation);
    set(({ directByConversation }) => {
      // Merged a second time inside the update, now with the conversation as Messages shows it.
      const record = mergeAgentDirectRecords(directByConversation[id], { ...merged, conversation });
      return { directByConversation: { ...directByConversation, [id]: record }, failure: null };
    });
    // Set last, so that an early return above leaves it false and the caller hears of the refusal.
    isApplied = true;
  });
  const held = get().directByConversation[id];
  if (!isConsistent || !isApplied || !held) return false;

  completeDirectCommands(held);
  // Sends what was written before the Agent was ready.
  if (agentDirectSendGate(get(), useImStore.getState().ownerId, held.conversation).allowed) {
    // As a microtask, so that the caller's synchronous work finishes first.
    queueMicrotask(() => void useImStore.getState().recoverOutbox());
  }
  // Tested on the stored record, because that is a merge and can differ from the incoming one.
  if (satisfiesDirect(held)) pendingDirectInvalidations.delete(id);
  return true;
}

/*
 * Looks up the Agent chats near the top of the conversation list and stores their records, several
 * at a time. It works from one snapshot of Messages, which must be ready and belong to the same
 * owner and session as the scope. The signal ends the remaining lookups.
 */
import { imApi } from '../client/imApi';
import { isAgentDirect } from '../conversationList';
import { useImStore } from '../imStore';
import { runWithConcurrency } from '../recovery/runWithConcurrency';
import { type AgentOwnerScope, agentFailureOf, isAgentOwnerScopeCurrent, withAgentSignal } from './agentScope';
import type { GetAgents, SetAgents } from './agentState';
import { applyAgentDirectRecord } from './applyAgentDirectRecord';

const MOST_LOOKED_AT = 40;

/** Loads the consent given in the conversations at the top of the list. The others load when they are opened. */
export async function discoverAgentDirects(
  set: SetAgents,
  get: GetAgents,
  scope: AgentOwnerScope,
  definitionCount: number,
): Promise<void> {
  const { conversationOrder, conversations, ownerId, session, status } = useImStore.getState();
  const isCurrent = () => isAgentOwnerScopeCurrent(scope, get().ownerId);
  if (!isCurrent() || status !== 'ready' || ownerId !== scope.ownerId || session !== scope.session) return;
  // Cut before filtering, so this looks at 40 conversations and not at 40 Agent chats.
  const ids = conversationOrder.slice(0, MOST_LOOKED_AT).filter((id) => isAgentDirect(conversations[id]));
  await withAgentSignal(async (signal) => {
    const discover = async (id: string) => {
      // Checked before each lookup, since the owner can change while others are running.
      if (!isCurrent()) return;
      const reply = await imApi.discoverAgentDirect(scope.session, id, signal);
      // Most failures stay silent, because a chat loads again when opened. An invalid response is
      // reported.
      if (reply.success) applyAgentDirectRecord(set, get, scope, reply.data);
      else if (reply.error.code === 'IM_PROTOCOL_INVALID' && isCurrent()) set({ failure: agentFailureOf(reply) });
    };
    try {
      // With five Agent chats among the 40 and three definitions, the first three are looked up.
      await runWithConcurrency(ids.slice(0, definitionCount), discover, signal);
    } catch {
      // An abort is no failure and isn't shown.
      if (!signal.aborted && isCurrent()) set({ failure: { code: 'IM_AGENT_DISCOVERY_FAILED' } });
    }
  });
}

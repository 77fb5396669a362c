import { useUserStore } from '../../foundation/account/userStore';
import { isAgentDirect } from '../conversationList';
import { registerImAgentPeer } from '../imPeers';
import { isRunningEnabled, loadAgentRuns, reconcileAgentRunWakes, stopAgentRuns } from './agentRuns';
import { currentAgentAccountId } from './agentScope';
import { currentImAgentDirectSendGate, useImAgentStore } from './agentStore';
import { publishImAgentOwnerEvents } from './ownerSync';
import { applyAgentRunEvents, dropAgentRunsOfConversations, projectAgentRun } from './runProjection';

/**
 * Connects the Agents to Messages, and clears them when the account changes. Returns a function that stops watching it.
 */
export function registerAgents(): () => void {
  registerImAgentPeer({
    allowsSend: (ownerId, conversation) => currentImAgentDirectSendGate(conversation, ownerId).allowed,
    publishOwnerEvents: publishImAgentOwnerEvents,
    clearOwner: () => useImAgentStore.getState().clear(),
    projectSentRun: (state, message, run) =>
      projectAgentRun(state, message, run, state.conversations[message.conversation_id], isRunningEnabled()),
    applyRunEvents: (state, events) =>
      applyAgentRunEvents(state, events, (id) => isRunningEnabled() && isAgentDirect(state.conversations[id])),
    dropRunsOf: dropAgentRunsOfConversations,
    loadRuns: loadAgentRuns,
    reconcileWakes: reconcileAgentRunWakes,
    stopRuns: stopAgentRuns,
  });
  return useUserStore.subscribe(() => {
    const { clear, ownerId } = useImAgentStore.getState();
    if (ownerId && ownerId !== currentAgentAccountId()) clear();
  });
}

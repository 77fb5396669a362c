import type { AgentRunState, ImState } from './imState';
import type { ImAccountEvent } from './wire/accountSync';
import type { AgentRun } from './wire/agentRuns';
import type { ImConversation } from './wire/conversations';
import type { ImMessage } from './wire/messages';

/** What the Messages store needs from the Agents. They depend on this store, so they register themselves here. */
interface ImAgentPeer {
  /** Whether the user may write to the conversation now. Always true if it isn't with an Agent. */
  allowsSend(ownerId: string, conversation: ImConversation): boolean;
  publishOwnerEvents(change: { accountId: string; events: ImAccountEvent[]; removedConversationIds: string[] }): void;
  clearOwner(): void;

  /** Returns the state with the run that a sent message has started. */
  projectSentRun(state: ImState, message: ImMessage, run: AgentRun): Partial<AgentRunState>;
  applyRunEvents(state: ImState, events: ImAccountEvent[]): Partial<AgentRunState>;
  dropRunsOf(state: AgentRunState, conversationIds: readonly string[]): Partial<AgentRunState>;
  loadRuns(conversationId: string, older: boolean): Promise<void>;
  /** Fetches runs that were announced and aren't loaded yet. */
  reconcileWakes(): void;
  /** Cancels the requests for these conversations, or for all. */
  stopRuns(conversationIds?: readonly string[]): void;
}

/** Used until the Agents register: conversations with them are closed, all others are open. */
const WITHOUT_AGENTS: ImAgentPeer = {
  allowsSend: (_ownerId, conversation) => conversation.kind !== 'direct' || conversation.peer.kind !== 'agent',
  publishOwnerEvents: () => {},
  clearOwner: () => {},
  projectSentRun: () => ({}),
  applyRunEvents: () => ({}),
  dropRunsOf: () => ({}),
  loadRuns: async () => {},
  reconcileWakes: () => {},
  stopRuns: () => {},
};

let agents = WITHOUT_AGENTS;

export function registerImAgentPeer(peer: ImAgentPeer): void {
  agents = peer;
}

export function agentPeer(): ImAgentPeer {
  return agents;
}

import type { AgentRunState, ImState } from './imState';
import type { ImAccountEvent } from './wire/accountSync';
import type { AgentRun } from './wire/agentRuns';
import type { ImConversation } from './wire/conversations';
import type { ImMessage } from './wire/messages';

/** What the Messages store asks of the Agents, which build on it and register themselves here. */
interface ImAgentPeer {
  /** Whether the user may write to the conversation now. It allows each that is not with an Agent. */
  allowsSend(ownerId: string, conversation: ImConversation): boolean;
  publishOwnerEvents(change: { accountId: string; events: ImAccountEvent[]; removedConversationIds: string[] }): void;
  clearOwner(): void;

  /** The state with the run that a sent message set off. */
  projectSentRun(state: ImState, message: ImMessage, run: AgentRun): Partial<AgentRunState>;
  applyRunEvents(state: ImState, events: ImAccountEvent[]): Partial<AgentRunState>;
  dropRunsOf(state: AgentRunState, conversationIds: readonly string[]): Partial<AgentRunState>;
  loadRuns(conversationId: string, older: boolean): Promise<void>;
  /** Fetches what has been announced but is not known. */
  reconcileWakes(): void;
  /** Ends the requests of these conversations, or all of them. */
  stopRuns(conversationIds?: readonly string[]): void;
}

/** Until the Agents are there, nobody can write to one; everything else is open. */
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

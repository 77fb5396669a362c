/*
 * Joins three groups of actions to one initial state, so that they read and write the same store
 * through the same `set` and `get`. The actions are spread after the state and would replace a
 * field of the same name.
 */
import { create } from 'zustand';
import { useImStore } from '../imStore';
import type { ImConversation } from '../wire/conversations';
import { type AgentDirectSendGate, agentDirectSendGate } from './agentDirectSendGate';
import type { AgentStore } from './agentState';
import { INITIAL_AGENT_STATE } from './agentState';
import { changeActions } from './changeActions';
import { definitionActions } from './definitionActions';
import { directActions } from './directActions';

/** The user's own Agents. Uses the session of Messages, and loads nothing before `hydrate`. */
export const useImAgentStore = create<AgentStore>()((set, get) => ({
  ...INITIAL_AGENT_STATE,
  ...definitionActions(set, get),
  ...changeActions(set, get),
  ...directActions(set, get),
}));

/**
 * Answers from the Agents and the owner as they are at the moment of the call. It doesn't
 * subscribe to either store, so a caller must ask again after a change.
 */
export function currentImAgentDirectSendGate(
  conversation: ImConversation | undefined,
  imOwnerId: string | null = useImStore.getState().ownerId,
): AgentDirectSendGate {
  return agentDirectSendGate(useImAgentStore.getState(), imOwnerId, conversation);
}

/*
 * Builds the Messages store from the initial state and the groups of actions. They all get the
 * same `set` and `get`, so they work on one shared state.
 */
import { create } from 'zustand';
import { conversationActions } from './actions/conversationActions';
import { groupActions } from './actions/groupActions';
import { lifecycleActions } from './actions/lifecycleActions';
import { messageActions } from './actions/messageActions';
import { sendActions } from './actions/sendActions';
import { agentPeer } from './imPeers';
import type { ImStore } from './imState';
import { INITIAL_IM_STATE } from './initialImState';

/** Messages of the signed-in account. Loads nothing before `hydrate`. */
export const useImStore = create<ImStore>()((set, get) => ({
  ...INITIAL_IM_STATE,
  ...lifecycleActions(set, get),
  ...conversationActions(set, get),
  ...messageActions(set, get),
  ...sendActions(set, get),
  ...groupActions(set, get),
  // Looks up the peer at each call, so Agents that register later are still reached.
  loadAgentRuns: (id, older = false) => agentPeer().loadRuns(id, older),
}));

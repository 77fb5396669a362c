import { create } from 'zustand';
import { DEFAULT_COMMITTEE_PREFERENCES } from './committeePreferences';
import type { CommitteeStore } from './committeeState';
import { panelActions } from './panelActions';
import { abortCommitteeSessions, sessionActions } from './sessionActions';

/** The panel of models that are asked together, and the turns that they have answered. */
export const useCommitteeStore = create<CommitteeStore>()((set, get) => ({
  ...DEFAULT_COMMITTEE_PREFERENCES,
  isCommitteeMode: false,
  selectorCollapsed: false,
  sessions: {},
  conversationSessions: {},
  ...panelActions(set, get),
  ...sessionActions(set, get),
}));

export function abortAllCommitteeStreams(): void {
  abortCommitteeSessions(useCommitteeStore.setState, useCommitteeStore.getState);
}

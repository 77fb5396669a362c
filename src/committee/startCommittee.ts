import { subscribeAccountChange } from '../foundation/api/apiClient';
import { onAccountStateLoad } from '../mirror/loadAccountState';
import { abortAllCommitteeStreams, useCommitteeStore } from './committeeStore';

/** Loads the preferences of each account, and stops the turns of the previous one. Call this once per window. */
export function startCommittee(): void {
  subscribeAccountChange(abortAllCommitteeStreams);
  onAccountStateLoad(() => useCommitteeStore.getState().loadCommitteePreferences());
}

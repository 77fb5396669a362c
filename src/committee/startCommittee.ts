import { subscribeAccountChange } from '../foundation/api/apiClient';
import { onAccountStateLoad } from '../mirror/loadAccountState';
import { abortAllCommitteeStreams, useCommitteeStore } from './committeeStore';

/** What the committee does by itself, for as long as its window is open. */
export function startCommittee(): void {
  subscribeAccountChange(abortAllCommitteeStreams);
  onAccountStateLoad(() => useCommitteeStore.getState().loadCommitteePreferences());
}

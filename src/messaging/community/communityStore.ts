import { create } from 'zustand';
import { signedInUserId } from '../../foundation/account/signedInUserId';
import { useUserStore } from '../../foundation/account/userStore';
import { communityAI } from './communityAI';
import { communityChanges } from './communityChanges';
import { communityLoading } from './communityLoading';
import { createCommunityState } from './communityRecords';
import type { CommunityStore } from './communityState';

/** Spaces, their discussions and the reader's inbox, for the signed-in account. */
export const useCommunityStore = create<CommunityStore>()((set, get) => ({
  ...createCommunityState(),
  ...communityLoading(set, get),
  ...communityChanges(set, get),
  ...communityAI(set, get),
}));

/** Empties the store whenever somebody else is there. Answers how to stop. */
export function watchCommunityAccount(): () => void {
  let accountId = signedInUserId();
  return useUserStore.subscribe(() => {
    if (signedInUserId() === accountId) return;
    accountId = signedInUserId();
    useCommunityStore.getState().clear();
  });
}

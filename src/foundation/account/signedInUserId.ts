import { useUserStore } from './userStore';

type Account = Pick<ReturnType<typeof useUserStore.getState>, 'isAuthenticated' | 'currentUser'>;

/** Null for a guest, whose changes stay on this device. Components use it as a selector: `useUserStore(signedInUserId)`. */
export function signedInUserId({ isAuthenticated, currentUser }: Account = useUserStore.getState()): string | null {
  return (isAuthenticated && currentUser?.id) || null;
}

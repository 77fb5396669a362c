import { useUserStore } from './userStore';

type Account = Pick<ReturnType<typeof useUserStore.getState>, 'isAuthenticated' | 'currentUser'>;

/**
 * Returns null for guests, whose changes stay on this device. In components, use it as a selector:
 * `useUserStore(signedInUserId)`.
 */
export function signedInUserId({ isAuthenticated, currentUser }: Account = useUserStore.getState()): string | null {
  return (isAuthenticated && currentUser?.id) || null;
}

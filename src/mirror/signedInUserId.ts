import { useUserStore } from '../foundation/account/userStore';

/** Whose changes go to the cloud; null for a guest, whose changes stay here. */
export function signedInUserId(): string | null {
  const { isAuthenticated, currentUser } = useUserStore.getState();
  return (isAuthenticated && currentUser?.id) || null;
}

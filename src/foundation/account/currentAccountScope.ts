import { type AccountStorageScope, accountStorageScope, isSameStorageScope } from './accountStorage';
import { useUserStore } from './userStore';

/** Returns the account whose data may be read and written now. Null for guests, and until the session is restored. */
export function currentAccountScope(): AccountStorageScope | null {
  const { currentUser, isHydrated, isAuthenticated, isGuest } = useUserStore.getState();
  return isHydrated && isAuthenticated && !isGuest ? accountStorageScope(currentUser?.id) : null;
}

/** Call this again after each wait, because another account may have signed in. */
export function isCurrentAccountScope(scope: AccountStorageScope): boolean {
  return isSameStorageScope(scope, currentAccountScope());
}

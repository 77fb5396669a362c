import { type AccountStorageScope, accountStorageScope, isSameStorageScope } from './accountStorage';
import { useUserStore } from './userStore';

/** Whose data may be read and written right now; null for guests and until the session has been restored. */
export function currentAccountScope(): AccountStorageScope | null {
  const { currentUser, isHydrated, isAuthenticated, isGuest } = useUserStore.getState();
  return isHydrated && isAuthenticated && !isGuest ? accountStorageScope(currentUser?.id) : null;
}

/** Ask again after each wait: another account may have signed in meanwhile. */
export function isCurrentAccountScope(scope: AccountStorageScope): boolean {
  return isSameStorageScope(scope, currentAccountScope());
}

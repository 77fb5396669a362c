/*
 * Applies one rule, `hasMessages`, to the user store, either once for the current state or as a
 * hook that rerenders the component when the answer changes.
 */
import { isMessagingEnabled } from '../buildFlags';
import { useUserStore } from './userStore';

type AccountState = ReturnType<typeof useUserStore.getState>;

/** Whether this build and the signed-in account have Messages. */
export function messagesAvailable(): boolean {
  return hasMessages(useUserStore.getState());
}

export function useMessagesAvailable(): boolean {
  return useUserStore(hasMessages);
}

function hasMessages({ isAuthenticated, accountFeatures }: AccountState): boolean {
  return isMessagingEnabled(isAuthenticated, accountFeatures);
}

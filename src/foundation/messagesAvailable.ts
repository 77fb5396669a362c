/*
 * Gives one answer in two forms: a plain function reads the account state at the moment of the
 * call, and a React hook follows its changes.
 */
import { useUserStore } from './account/userStore';
import { isMessagingEnabled } from './buildFlags';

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

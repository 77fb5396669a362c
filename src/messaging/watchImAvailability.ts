import { DEFAULT_ACCOUNT_FEATURES } from '../foundation/account/accountFeatures';
import { useUserStore } from '../foundation/account/userStore';
import { useImStore } from './imStore';

/**
 * Removes Messages from the app if the cloud reports that the account can no longer use them. Otherwise every request
 * would keep failing.
 */
export function watchImAvailability(): () => void {
  return useImStore.subscribe(({ failure, syncFailure }) => {
    if (isImUnavailableCode(failure?.code) || isImUnavailableCode(syncFailure?.code)) {
      useUserStore.setState({ accountFeatures: DEFAULT_ACCOUNT_FEATURES });
    }
  });
}

function isImUnavailableCode(code: string | undefined): boolean {
  return code === 'IM_NOT_AVAILABLE' || code === 'IM_FEATURE_NOT_IMPLEMENTED';
}

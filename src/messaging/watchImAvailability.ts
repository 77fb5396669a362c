import { DEFAULT_ACCOUNT_FEATURES } from '../foundation/account/accountFeatures';
import { useUserStore } from '../foundation/account/userStore';
import { useImStore } from './imStore';

/** The cloud can take Messages from an account that is using them. They then go away, instead of failing for ever. */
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

import { createRequestGuard } from '../../foundation/account/createRequestGuard';
import { signedInUserId } from '../../foundation/account/signedInUserId';
import type { ApiError } from '../../foundation/api/apiClient';
import { t } from '../../i18n/translate';

const requests = createRequestGuard();
export const beginRequest = requests.begin;
export const forgetRequests = requests.forget;

/** For changes: they have no newer one, but the account can have changed. */
export function watchAccount(): () => boolean {
  const accountId = signedInUserId();
  return () => signedInUserId() === accountId;
}

/** The server's words, which it chooses. Those for a line that is down come from this device. */
export function errorText(error: ApiError | undefined): string {
  if (error?.code === 'NETWORK_ERROR') return t('auth.email.error_network');
  return error?.message || t('community.error.generic');
}

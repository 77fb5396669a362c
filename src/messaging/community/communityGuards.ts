import { createRequestGuard } from '../../foundation/account/createRequestGuard';
import { signedInUserId } from '../../foundation/account/signedInUserId';
import type { ApiError } from '../../foundation/api/apiClient';
import { t } from '../../i18n/translate';

const requests = createRequestGuard();
export const beginRequest = requests.begin;
export const forgetRequests = requests.forget;

/**
 * For changes, which no newer request can replace. Returns a function that checks whether the account is still the
 * same.
 */
export function watchAccount(): () => boolean {
  const accountId = signedInUserId();
  return () => signedInUserId() === accountId;
}

/** Returns the server's own message, or a local one if the server can't be reached. */
export function errorText(error: ApiError | undefined): string {
  if (error?.code === 'NETWORK_ERROR') return t('auth.email.error_network');
  return error?.message || t('community.error.generic');
}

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

export function errorText(error: ApiError | undefined): string {
  return error?.message || t('community.error.generic');
}

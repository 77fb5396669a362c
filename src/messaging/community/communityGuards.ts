import { signedInUserId } from '../../foundation/account/signedInUserId';
import type { ApiError } from '../../foundation/api/apiClient';
import { t } from '../../i18n/translate';

const generations = new Map<string, number>();

/** Begins a request. The returned test says whether its answer still counts: not after a newer one, or for somebody else. */
export function beginRequest(key: string): () => boolean {
  const generation = (generations.get(key) ?? 0) + 1;
  generations.set(key, generation);
  const accountId = signedInUserId();
  return () => generations.get(key) === generation && signedInUserId() === accountId;
}

export function forgetRequests(): void {
  generations.clear();
}

/** For changes: they have no newer one, but the account can have changed. */
export function watchAccount(): () => boolean {
  const accountId = signedInUserId();
  return () => signedInUserId() === accountId;
}

export function errorText(error: ApiError | undefined): string {
  return error?.message || t('community.error.generic');
}

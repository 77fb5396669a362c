import { useUserStore } from '../../foundation/account/userStore';
import type { ApiError } from '../../foundation/apiClient';
import { t } from '../../i18n/translate';

/** Null while nobody is signed in. */
export function currentAccountId(): string | null {
  const { currentUser, isAuthenticated } = useUserStore.getState();
  return isAuthenticated ? (currentUser?.id ?? null) : null;
}

const generations = new Map<string, number>();

/** Begins a request. The returned test says whether its answer still counts: not after a newer one, or for somebody else. */
export function beginRequest(key: string): () => boolean {
  const generation = (generations.get(key) ?? 0) + 1;
  generations.set(key, generation);
  const accountId = currentAccountId();
  return () => generations.get(key) === generation && currentAccountId() === accountId;
}

export function forgetRequests(): void {
  generations.clear();
}

/** For changes: they have no newer one, but the account can have changed. */
export function watchAccount(): () => boolean {
  const accountId = currentAccountId();
  return () => currentAccountId() === accountId;
}

export function errorText(error: ApiError | undefined): string {
  return error?.message || t('community.error.generic');
}

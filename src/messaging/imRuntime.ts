import type { ApiError } from '../foundation/api/apiClient';
import type { ImSession } from './client/imInstallation';
import type { GetIm, ImFailure, ImState, SetIm } from './imState';

// Belongs to the running page. It isn't in the store, because it is never rendered.

let epoch = 0;

/** Call this whenever the store starts or ends. Responses from earlier epochs are ignored. */
export function beginImEpoch(): number {
  epoch += 1;
  return epoch;
}

export function imStoreEpoch(): number {
  return epoch;
}

/** Tombstones: conversations that the server has removed. Late responses must not restore them. */
export const removedConversationSet = {
  ids: new Set<string>(),
  has: (id: string) => removedConversationSet.ids.has(id),
  apply(updatedIds: readonly string[], removedIds: readonly string[]): void {
    for (const id of updatedIds) removedConversationSet.ids.delete(id);
    for (const id of removedIds) removedConversationSet.ids.add(id);
  },
  clear: () => removedConversationSet.ids.clear(),
};

export interface ImScope {
  epoch: number;
  ownerId: string;
  session: ImSession;
}

/** Returns null while Messages aren't open for any account. */
export function captureImScope(state: Pick<ImState, 'ownerId' | 'session'>): ImScope | null {
  const { ownerId, session } = state;
  return ownerId && session ? { epoch, ownerId, session } : null;
}

export function isCurrentScope(scope: ImScope, state: Pick<ImState, 'ownerId' | 'session'>): boolean {
  return scope.epoch === epoch && scope.ownerId === state.ownerId && scope.session === state.session;
}

/**
 * Whether the response to a request of this session is still wanted. Messages may have restarted in the meantime, for
 * example because the user's handle has changed.
 */
export function isSameAccount(session: ImSession, { ownerId }: Pick<ImState, 'ownerId'>): boolean {
  return ownerId === session.accountId;
}

export function failureOf(reply: { success: boolean; error?: ApiError }): ImFailure {
  return { code: reply.error?.code ?? 'IM_REQUEST_FAILED', httpStatus: reply.error?.httpStatus };
}

/** Shows that something failed in the background, unless the account or the session has changed since. */
export function reportSyncFailure(get: GetIm, set: SetIm, scope: ImScope, code: string): void {
  if (isCurrentScope(scope, get())) set({ syncStatus: 'error', syncFailure: { code } });
}

import type { ApiError } from '../foundation/api/apiClient';
import type { ImSession } from './client/imInstallation';
import type { GetIm, ImFailure, ImState, SetIm } from './imState';

// What belongs to the running page and is no state: nothing draws it.

let epoch = 0;

/** Each start and each end of the store begins a new epoch; answers of earlier ones come too late. */
export function beginImEpoch(): number {
  epoch += 1;
  return epoch;
}

export function imStoreEpoch(): number {
  return epoch;
}

/** Tombstones: what the server removed or no longer knows. Late answers must not bring it back. */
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

/** Null while nobody's Messages are open. */
export function captureImScope(state: Pick<ImState, 'ownerId' | 'session'>): ImScope | null {
  const { ownerId, session } = state;
  return ownerId && session ? { epoch, ownerId, session } : null;
}

export function isCurrentScope(scope: ImScope, state: Pick<ImState, 'ownerId' | 'session'>): boolean {
  return scope.epoch === epoch && scope.ownerId === state.ownerId && scope.session === state.session;
}

export function failureOf(reply: { success: boolean; error?: ApiError }): ImFailure {
  return { code: reply.error?.code ?? 'IM_REQUEST_FAILED', httpStatus: reply.error?.httpStatus };
}

/** Says that something in the background went wrong, as long as it concerns whoever is there now. */
export function reportSyncFailure(get: GetIm, set: SetIm, scope: ImScope, code: string): void {
  if (isCurrentScope(scope, get())) set({ syncStatus: 'error', syncFailure: { code } });
}

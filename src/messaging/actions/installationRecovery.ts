import type { ApiEnvelope } from '../../foundation/api/apiClient';
import { forgetImInstallation, type ImSession, imScopeOf } from '../client/imInstallation';
import { agentPeer } from '../imPeers';
import type { GetIm, SetIm } from '../imState';

/**
 * Accounts whose revoked device was registered again since the last successful start. Only once, to avoid an endless
 * loop.
 */
const tried = new Set<string>();
const running = new Map<string, Promise<boolean>>();

export function forgetInstallationRecovery(accountId: string): void {
  tried.delete(imScopeOf(accountId));
}

export function isRecoveringInstallation(accountId: string): boolean {
  return running.has(imScopeOf(accountId));
}

/**
 * Makes a call. If the cloud has revoked this device, registers it again and repeats the call once. Resolves to the
 * response and its session: store nothing if that is no longer the store's session.
 */
export async function withInstallationRecovery<Data>(
  get: GetIm,
  set: SetIm,
  session: ImSession,
  call: (session: ImSession) => Promise<ApiEnvelope<Data>>,
): Promise<{ reply: ApiEnvelope<Data>; session: ImSession }> {
  const reply = await call(session);
  const isRevoked = !reply.success && reply.error.code === 'IM_INSTALLATION_REVOKED';
  if (!isRevoked || !(await recoverRevokedInstallation(get, set, session))) return { reply, session };
  const renewed = get().session;
  if (!renewed || renewed === session) return { reply, session };
  return { reply: await call(renewed), session: renewed };
}

/** Registers this device again. Resolves to whether the store is ready with a new session. */
export async function recoverRevokedInstallation(get: GetIm, set: SetIm, session: ImSession): Promise<boolean> {
  const { ownerId } = get();
  if (!ownerId || ownerId !== session.accountId) return false;
  if (get().session && get().session !== session) return get().status === 'ready';
  const key = imScopeOf(ownerId);
  const known = running.get(key);
  if (known) return known;
  if (tried.has(key)) return false;
  tried.add(key);
  const recovery = registerAgain(get, set, session, ownerId).finally(() => running.delete(key));
  running.set(key, recovery);
  return recovery;
}

async function registerAgain(get: GetIm, set: SetIm, revoked: ImSession, ownerId: string): Promise<boolean> {
  try {
    agentPeer().clearOwner();
    await forgetImInstallation(revoked);
    if (get().ownerId !== ownerId) return false;
    set({ session: null });
    await get().hydrate(ownerId, true);
    const { session, status } = get();
    return get().ownerId === ownerId && status === 'ready' && session !== null && session !== revoked;
  } catch (error) {
    console.warn('[im] This device could not be registered again:', error);
    return false;
  }
}

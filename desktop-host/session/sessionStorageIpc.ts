import type { AnswerMainWindow } from '../hostChannels';
import type { MainWindowLeaseGuard } from '../mainWindowLease';
import type { LocalProfile } from '../profile/localProfile';
import { isSessionStorageKey, type SessionStorage } from './sessionStorage';

/**
 * Registers the channels through which the pages store their session. Storing that of another account closes the local
 * profile.
 */
export function registerSessionStorageIpc(host: {
  answerMainWindow: AnswerMainWindow;
  mainLease: Pick<MainWindowLeaseGuard, 'assertLease'>;
  sessionStorage: SessionStorage;
  localProfile: LocalProfile;
}): void {
  const { answerMainWindow, mainLease, sessionStorage, localProfile } = host;

  answerMainWindow('auth-storage:get', async (lease, key) => {
    assertSessionKey(key);
    await sessionStorage.loadKeyToRead();
    mainLease.assertLease(lease);
    return { success: true, value: sessionStorage.readSessionStorage()[key] ?? null };
  });

  answerMainWindow('auth-storage:set', async (lease, key, value) => {
    assertSessionKey(key);
    if (typeof value !== 'string') throw new Error('Invalid Supabase auth storage value');
    await sessionStorage.loadKeyToWrite();
    mainLease.assertLease(lease);
    const session = { ...sessionStorage.readSessionStorage(), [key]: value };
    sessionStorage.writeSessionStorage(session);
    localProfile.revokeOnSessionAccountChange(session);
    return { success: true };
  });

  answerMainWindow('auth-storage:remove', async (lease, key) => {
    assertSessionKey(key);
    await sessionStorage.loadKeyToRead();
    mainLease.assertLease(lease);
    const { [key]: _removed, ...session } = sessionStorage.readSessionStorage();
    if (Object.keys(session).length > 0) {
      sessionStorage.writeSessionStorage(session);
    } else {
      sessionStorage.deleteSessionStorage();
      localProfile.clearRelaunchGuard();
    }
    localProfile.revokeOnSessionAccountChange(session);
    return { success: true };
  });

  answerMainWindow('auth-storage:clear', () => {
    sessionStorage.deleteSessionStorage();
    localProfile.clearRelaunchGuard();
    localProfile.revokeOnSignOut();
    return { success: true };
  });
}

function assertSessionKey(key: unknown): asserts key is string {
  if (!isSessionStorageKey(key)) throw new Error('Unsupported Supabase auth storage key');
}

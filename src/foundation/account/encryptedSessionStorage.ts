import type { SupportedStorage } from '@supabase/auth-js';
import type { Calls } from '../../../common/bridge/bridgeTypes';
import { parseJsonObject } from '../../../common/jsonObject';
import { accessTokenSubject } from '../api/apiClient';
import { getBrowserStorage, removeStorageKey } from './accountStorage';
import { watchForKeyringQuestion } from './keyringQuestion';
import { finishSession } from './sessionEnd';

type SessionChannel = 'auth-storage:get' | 'auth-storage:set' | 'auth-storage:remove' | 'auth-storage:clear';

/** The values that the host has stored. They keep the page signed in if the host can't be reached. */
const confirmedValues = new Map<string, string>();

/**
 * Renewed sessions that the host couldn't store yet, for example because the disk is full. They stay valid in memory,
 * because a sign-out would lose all data that still waits to be written.
 */
const unstoredValues = new Map<string, string>();

/**
 * Stores the session of the desktop app in the host's encrypted file. If the host can't store a value, it isn't written
 * anywhere else, so that no token is ever on the disk in plain text.
 */
export const encryptedSessionStorage: SupportedStorage = {
  async getItem(key) {
    const unstored = unstoredValues.get(key);
    if (unstored !== undefined) {
      // Try again to store it: the next start needs it, because the older session on the disk is no longer valid.
      await encryptedSessionStorage.setItem(key, unstored);
      return unstored;
    }
    try {
      const answer = await invoke('auth-storage:get', key);
      if (answer.success && typeof answer.value === 'string') {
        confirmedValues.set(key, answer.value);
        return answer.value;
      }
    } catch (error) {
      console.warn('[supabase] Encrypted session read failed; using memory:', error);
    }
    return (await moveFromPageStorage(key)) ?? confirmedValues.get(key) ?? null;
  },

  async setItem(key, value) {
    removeStorageKey(getBrowserStorage(), key);
    try {
      await confirm('auth-storage:set', 'encrypted session persistence was not confirmed', key, value);
      confirmedValues.set(key, value);
      unstoredValues.delete(key);
    } catch (error) {
      console.warn('[supabase] Encrypted session persistence failed:', error);
      const accountId = accountOf(value);
      if (accountId && accountId === accountOf(confirmedValues.get(key))) {
        unstoredValues.set(key, value);
        return;
      }
      confirmedValues.delete(key);
      throw error;
    }
  },

  async removeItem(key) {
    // The auth client also removes a user record that it never stores here. The host would refuse its key.
    if (key.endsWith('-user')) return;
    if (key.endsWith('-auth-token')) await finishSession();
    confirmedValues.delete(key);
    unstoredValues.delete(key);
    removeStorageKey(getBrowserStorage(), key);
    try {
      await confirm('auth-storage:remove', 'encrypted session removal was not confirmed', key);
    } catch (error) {
      console.warn('[supabase] Encrypted session removal failed:', error);
      throw error;
    }
  },
};

export async function clearEncryptedSessionStorage(): Promise<void> {
  await finishSession();
  confirmedValues.clear();
  unstoredValues.clear();
  await confirm('auth-storage:clear', 'encrypted session cleanup was not confirmed');
}

/** Moves a session into the encrypted file if an older version stored it in the page's own storage. */
async function moveFromPageStorage(key: string): Promise<string | null> {
  const value = getBrowserStorage()?.getItem(key);
  if (!value) return null;
  try {
    await encryptedSessionStorage.setItem(key, value);
    return value;
  } catch {
    // `setItem` has logged the error, and removed the value from the page's storage.
    return null;
  }
}

function accountOf(session = ''): string | null {
  const token = parseJsonObject(session)?.access_token;
  return typeof token === 'string' ? accessTokenSubject(token) : null;
}

async function confirm<Channel extends SessionChannel>(
  channel: Channel,
  failureMessage: string,
  ...args: Parameters<Calls[Channel]>
): Promise<void> {
  const answer = await invoke(channel, ...args);
  if (!answer.success) throw new Error(answer.error || failureMessage);
}

async function invoke<Channel extends SessionChannel>(channel: Channel, ...args: Parameters<Calls[Channel]>) {
  if (!window.desktopBridge) throw new Error('The desktop bridge is missing');
  return watchForKeyringQuestion(window.desktopBridge.invoke(channel, ...args));
}

import type { SupportedStorage } from '@supabase/auth-js';
import type { Calls } from '../../../common/bridge/bridgeTypes';
import { parseJsonObject } from '../../../common/jsonObject';
import { accessTokenSubject } from '../api/apiClient';
import { getBrowserStorage, removeStorageKey } from './accountStorage';
import { finishSession } from './sessionEnd';

type SessionChannel = 'auth-storage:get' | 'auth-storage:set' | 'auth-storage:remove' | 'auth-storage:clear';

/** What the host has confirmed. It keeps the page signed in while the host cannot be asked. */
const confirmedValues = new Map<string, string>();

/**
 * Renewed sessions that the host could not store yet, as while the disk is full. They hold meanwhile: a sign-out would lose
 * all that waits to be written.
 */
const unstoredValues = new Map<string, string>();

/**
 * Keeps the session of the desktop app in the host's encrypted file. A value that the host refuses goes nowhere else on
 * the disk, so that no token ever lies there in plain text.
 */
export const encryptedSessionStorage: SupportedStorage = {
  async getItem(key) {
    const unstored = unstoredValues.get(key);
    if (unstored !== undefined) {
      // There may be room again, and the next start needs it: the older session on the disk has ended.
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
    // The client also clears a user record that it never stores here, and the host knows no such key.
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

/** Older versions kept the session in the page's own storage. */
async function moveFromPageStorage(key: string): Promise<string | null> {
  const value = getBrowserStorage()?.getItem(key);
  if (!value) return null;
  try {
    await encryptedSessionStorage.setItem(key, value);
    return value;
  } catch {
    // Already logged. The value is gone from the page's storage all the same.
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
  return window.desktopBridge.invoke(channel, ...args);
}

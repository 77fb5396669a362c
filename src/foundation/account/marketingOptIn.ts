import { apiClient } from '../api/apiClient';
import { readDeviceStorage } from '../device/deviceStorage';
import { isDesktopApp } from '../device/runtime';
import { nowIso } from '../ids';
import { getBrowserStorage, removeStorageKey } from './accountStorage';
import { supabaseProjectAuthority, urlAuthority } from './supabase';

// Keeps a consent given at registration until the address is confirmed and the cloud has recorded it.
const STORAGE_KEY = 'quorvanel_pending_marketing_opt_in';

const ACCOUNT_ID_PATTERN = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** Returns whether the consent was stored, which requires an account of the configured backend. */
export function rememberMarketingOptIn(accountId: string): boolean {
  const storage = getBrowserStorage();
  if (!supabaseProjectAuthority || !ACCOUNT_ID_PATTERN.test(accountId.toLowerCase())) {
    removeStorageKey(storage, STORAGE_KEY);
    return false;
  }
  const record = {
    version: 1,
    supabaseAuthority: supabaseProjectAuthority,
    accountId: accountId.toLowerCase(),
    createdAt: nowIso(),
  };
  try {
    storage?.setItem(STORAGE_KEY, JSON.stringify(record));
    return storage !== null;
  } catch {
    // If the storage is full or blocked, the consent is lost, but the registration continues.
    return false;
  }
}

/** Sends the stored consent of this account, if there is one, and deletes it once the cloud has recorded it. */
export async function sendPendingMarketingOptIn(accountId: string): Promise<void> {
  const storage = getBrowserStorage();
  const record = readDeviceStorage(STORAGE_KEY);
  if (record === null) return;
  if (!isRecordOf(accountId, record)) {
    removeStorageKey(storage, STORAGE_KEY);
    return;
  }
  const reply = await apiClient.patch(
    '/v1/auth/me',
    { marketing_opt_in: true, marketing_opt_in_source: `signup:${isDesktopApp() ? 'desktop' : 'web'}` },
    { expectedAccountIdentity: apiClient.captureAccountIdentity() ?? undefined },
  );
  if (!reply.success) console.warn('[auth] Failed to record marketing consent:', reply.error);
  else if (readDeviceStorage(STORAGE_KEY) === record) removeStorageKey(storage, STORAGE_KEY);
}

function isRecordOf(accountId: string, text: string): boolean {
  try {
    const record = JSON.parse(text);
    return (
      record.version === 1 &&
      supabaseProjectAuthority !== null &&
      urlAuthority(record.supabaseAuthority) === supabaseProjectAuthority &&
      ACCOUNT_ID_PATTERN.test(accountId.toLowerCase()) &&
      record.accountId.toLowerCase() === accountId.toLowerCase() &&
      typeof record.createdAt === 'string' &&
      !Number.isNaN(Date.parse(record.createdAt))
    );
  } catch {
    return false;
  }
}

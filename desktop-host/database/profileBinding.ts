import type { Database } from 'better-sqlite3';

export const ACCOUNT_ID_KEY = 'cloudBoundAccountId';
export const AUTHORITY_KEY = 'cloudBoundAuthority';

/** The account that a profile file belongs to, and the cloud endpoints of that account (`authority`). */
export type ProfileBinding =
  | { kind: 'missing' | 'invalid' }
  | { kind: 'account-only'; accountId: string }
  | { kind: 'bound'; accountId: string; authority: string };

export function isProfileBindingKey(key: unknown): boolean {
  return key === ACCOUNT_ID_KEY || key === AUTHORITY_KEY;
}

/** Returns `invalid` for malformed values instead of throwing, because the file may be an old one. */
export function readProfileBinding(db: Database): ProfileBinding {
  const select = db.prepare<[string], unknown>('SELECT value FROM app_settings WHERE key = ?').pluck();
  const storedAccountId = select.get(ACCOUNT_ID_KEY);
  const storedAuthority = select.get(AUTHORITY_KEY);
  if (storedAccountId === undefined && storedAuthority === undefined) return { kind: 'missing' };

  const accountId = parseBindingValue(storedAccountId);
  if (!accountId) return { kind: 'invalid' };
  if (storedAuthority === undefined) return { kind: 'account-only', accountId };
  const authority = parseBindingValue(storedAuthority);
  return authority ? { kind: 'bound', accountId, authority } : { kind: 'invalid' };
}

function parseBindingValue(stored: unknown): string | null {
  if (typeof stored !== 'string') return null;
  try {
    const value: unknown = JSON.parse(stored);
    return typeof value === 'string' ? value.trim() || null : null;
  } catch {
    return null;
  }
}

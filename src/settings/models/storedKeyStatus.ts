import type { ProviderConfig } from '../../foundation/records/model';

export type StoredKey = Pick<ProviderConfig, 'apiKey' | 'isVerified' | 'enabled'>;

/** The state of a stored key, which is also the last part of its label's key. */
export type StoredKeyStatus =
  'status_key_unreadable' | 'status_not_configured' | 'provider_disabled' | 'status_verified';

export function storedKeyStatus(stored: StoredKey | undefined): StoredKeyStatus {
  // An entry without a key was stored before the keyring was reset.
  if (stored?.apiKey === '') return 'status_key_unreadable';
  if (!stored?.isVerified) return 'status_not_configured';
  return stored.enabled === false ? 'provider_disabled' : 'status_verified';
}

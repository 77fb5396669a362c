import type { ProviderConfig } from '../../foundation/records/model';

export type StoredKey = Pick<ProviderConfig, 'apiKey' | 'isVerified' | 'enabled'>;

/** Names the text that says how a key stands. */
export type StoredKeyStatus =
  'status_key_unreadable' | 'status_not_configured' | 'provider_disabled' | 'status_verified';

export function storedKeyStatus(stored: StoredKey | undefined): StoredKeyStatus {
  // What is stored without its key is from before the keyring was reset.
  if (stored?.apiKey === '') return 'status_key_unreadable';
  if (!stored?.isVerified) return 'status_not_configured';
  return stored.enabled === false ? 'provider_disabled' : 'status_verified';
}

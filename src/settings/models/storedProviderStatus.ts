import type { ProviderConfig } from '../../foundation/records/model';

/** Names the text that says how a provider stands, apart from what is being done with it right now. */
export function storedProviderStatus(config: ProviderConfig | undefined) {
  // A provider is stored only with its key, so what lacks one is from before the keyring was reset.
  if (config?.apiKey === '') return 'status_key_unreadable';
  if (!config?.isVerified) return 'status_not_configured';
  return config.enabled === false ? 'provider_disabled' : 'status_verified';
}

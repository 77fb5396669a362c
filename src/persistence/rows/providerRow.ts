/*
 * Converts a provider's configuration into the input for the database, in one direction only. The
 * short form covers the provider's own row, and the full form adds its custom and discovered
 * models to the same fields.
 */
import type { ProviderConfigurationInput, ProviderInput } from '../../../common/bridge/bridgeTypes';
import type { ProviderConfig } from '../../foundation/records/model';
import { toFlag } from './columns';

/** A provider's configuration with the id of its row. */
export interface StoredProviderConfig extends Pick<ProviderConfig, 'provider' | 'apiKey' | 'isVerified' | 'enabled'> {
  id: string;
  baseUrl?: string | null;
}

export type FullProviderConfig = StoredProviderConfig & Pick<ProviderConfig, 'customModels' | 'discoveredModels'>;

/** The key is sent to the host unencrypted. The host encrypts it before storing it. */
export function providerToRow(config: StoredProviderConfig): Required<ProviderInput> {
  // A provider counts as enabled unless `enabled` is exactly false, so a missing value is stored
  // as 1. A missing `isVerified` is stored as 0.
  return {
    id: config.id,
    provider: config.provider,
    api_key: config.apiKey,
    base_url: config.baseUrl ?? null,
    is_verified: toFlag(config.isVerified),
    enabled: toFlag(config.enabled !== false),
  };
}

export function providerConfigurationToRow(config: FullProviderConfig): ProviderConfigurationInput {
  // Missing model lists become empty ones, and an unknown context window becomes 0. The
  // capabilities are copied, so the input doesn't share that array with the configuration.
  return {
    ...providerToRow(config),
    custom_models: (config.customModels ?? []).map((model) => ({
      model_id: model.modelId,
      display_name: model.displayName,
      supports_thinking: toFlag(model.supportsThinking),
    })),
    discovered_models: (config.discoveredModels ?? []).map((model) => ({
      model_id: model.modelId,
      display_name: model.displayName,
      context_window: model.contextWindow ?? 0,
      capabilities: [...model.capabilities],
    })),
  };
}

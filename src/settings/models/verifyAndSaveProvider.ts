import { useModelsStore } from '../../chat/models/modelsStore';
import { discoverModels } from '../../chat/providers/discoverModels';
import { PROVIDER_DEFAULT_BASE_URLS } from '../../chat/providers/providerBaseUrls';
import { createProvider } from '../../chat/providers/providerFactory';
import type { CustomModel } from '../../foundation/records/model';
import type { OwnKeyProviderId } from './ownKeyProviders';

export interface ProviderDraft {
  provider: OwnKeyProviderId;
  apiKey: string;
  /** Null for the provider's own address. */
  baseUrl: string | null;
  customModels: CustomModel[];
}

/**
 * Stores the key once the provider has answered a request with it, together with the models that it opens. Without a
 * list from the provider those of the last time stay. Answers how many were found, or null when the provider refused;
 * then everything stays as it was. Fails when nothing can be stored.
 */
export async function verifyAndSaveProvider(draft: ProviderDraft): Promise<number | null> {
  const { provider, apiKey, baseUrl, customModels } = draft;
  if (!(await createProvider(draft)?.testConnection())) return null;

  const usedBaseUrl = baseUrl ?? PROVIDER_DEFAULT_BASE_URLS[provider];
  const { success, models, error } = await discoverModels({ provider, apiKey, baseUrl: usedBaseUrl });
  if (success) {
    const modelIds = models.map(({ modelId }) => modelId);
    console.log(`[ModelDiscovery] ${provider}: discovered ${models.length} models`, modelIds);
  } else {
    console.warn(`[ModelDiscovery] ${provider}: discovery failed —`, error);
  }

  const { providerConfigs, setProviderConfig } = useModelsStore.getState();
  const stored = providerConfigs[provider];
  const discoveredModels = success ? models : (stored?.discoveredModels ?? []);
  await setProviderConfig({
    provider,
    apiKey,
    baseUrl,
    isVerified: true,
    enabled: stored?.enabled !== false,
    ...(customModels.length > 0 && { customModels }),
    ...(discoveredModels.length > 0 && { discoveredModels }),
  });
  return models.length;
}

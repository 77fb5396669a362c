import { isOwnServer } from '../../chat/models/isOwnServer';
import { MODEL_CATALOG } from '../../chat/models/modelCatalog';
import { useModelsStore } from '../../chat/models/modelsStore';
import { discoverModels } from '../../chat/providers/discoverModels';
import type { KeyProblem } from '../../chat/providers/openAICompatibleProvider';
import { openProviderAddresses } from '../../chat/providers/openProviderAddresses';
import { PROVIDER_DEFAULT_BASE_URLS } from '../../chat/providers/providerBaseUrls';
import { createProvider } from '../../chat/providers/providerFactory';
import type { OwnKeyProviderId } from '../../chat/providers/providers';
import type { CustomModel, DiscoveredModel } from '../../foundation/records/model';
import { BUILT_IN_MODELS } from './builtInModels';

export interface ProviderDraft {
  provider: OwnKeyProviderId;
  apiKey: string;
  /** Null for the provider's own URL. */
  baseUrl: string | null;
  customModels: CustomModel[];
}

/**
 * Verifies the key, and stores it with the models that it gives access to. If the provider lists none, keeps the
 * previous models of the same URL, or else uses those that the settings describe. Resolves to the number of models that
 * the provider has listed, or to the problem if the key could not be verified, and then stores nothing. Rejects if
 * storing fails.
 */
export async function verifyAndSaveProvider(edited: ProviderDraft): Promise<number | KeyProblem> {
  const draft = withoutServerModels(edited);
  const { provider, apiKey, baseUrl, customModels } = draft;
  const { providerConfigs, setProviderConfig } = useModelsStore.getState();
  await openProviderAddresses([...Object.values(providerConfigs), draft]);
  const problem = await createProvider({ ...draft, customModels: modelsToAsk(draft) })?.findKeyProblem();
  if (problem) return problem;

  const usedBaseUrl = baseUrl ?? PROVIDER_DEFAULT_BASE_URLS[provider];
  const { success, models, error } = await discoverModels({ provider, apiKey, baseUrl: usedBaseUrl });
  if (success) {
    const modelIds = models.map(({ modelId }) => modelId);
    console.log(`[ModelDiscovery] ${provider}: discovered ${models.length} models`, modelIds);
  } else {
    console.warn(`[ModelDiscovery] ${provider}: discovery failed —`, error);
  }

  const stored = useModelsStore.getState().providerConfigs[provider];
  const earlierModels = (stored?.baseUrl === baseUrl && stored.discoveredModels) || [];
  const unlistedModels = earlierModels.length > 0 ? earlierModels : modelsOutsideCatalog(provider);
  const discoveredModels = success ? models : unlistedModels;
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

/**
 * Removes the models that the user has added for their own server, if a company takes its place. One of them may be
 * selected, and the company would get the next question.
 */
function withoutServerModels(draft: ProviderDraft): ProviderDraft {
  const { provider, customModels } = draft;
  if (!isOwnServer(provider) || isOwnServer(provider, { ...draft, isVerified: true })) return draft;
  const former = useModelsStore.getState().providerConfigs[provider]?.customModels ?? [];
  const isFormer = ({ modelId }: CustomModel) => former.some((model) => model.modelId === modelId);
  return { ...draft, customModels: customModels.filter((model) => !isFormer(model)) };
}

/** Returns the models that the settings describe and the catalogue lacks. Usually the provider's own list adds them. */
function modelsOutsideCatalog(provider: OwnKeyProviderId): DiscoveredModel[] {
  const isInCatalog = (modelId: string) => MODEL_CATALOG.some(({ id }) => id === modelId);
  return BUILT_IN_MODELS.filter((model) => model.provider === provider && !isInCatalog(model.modelId)).map(
    ({ modelId, displayName, contextWindow, type }) => ({ modelId, displayName, contextWindow, capabilities: [type] }),
  );
}

/**
 * Returns the models to verify the key with, because a key may be valid for a model but not for the list of models. The
 * user's own models come first: at a URL of the user's own, only they may exist. Then come the fast models, which
 * respond soonest.
 */
function modelsToAsk({ provider, customModels }: ProviderDraft): CustomModel[] {
  const builtIn = BUILT_IN_MODELS.filter((model) => model.provider === provider && model.type !== 'image')
    .toSorted((a, b) => Number(b.type === 'fast') - Number(a.type === 'fast'))
    .map(({ modelId, displayName }) => ({ modelId, displayName, supportsThinking: false }));
  return [...customModels, ...builtIn];
}

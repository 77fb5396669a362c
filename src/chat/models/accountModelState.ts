import type { CustomModelRow, DiscoveredModelRow, ProviderRow } from '../../../common/bridge/bridgeTypes';
import { getBrowserStorage, readAccountStorage, removeStorageKey } from '../../foundation/account/accountStorage';
import { currentAccountScope, isCurrentAccountScope } from '../../foundation/account/currentAccountScope';
import { modelsApi } from '../../foundation/api/modelsApi';
import { pause } from '../../foundation/async/pause';
import type { CustomModel, DiscoveredModel, ProviderConfig } from '../../foundation/records/model';
import { dbService } from '../../persistence/dbService';
import { openProviderAddresses } from '../providers/openProviderAddresses';
import { registerConfiguredProviders, unregisterProvider } from '../providers/providerFactory';
import { builtInModelsData, useModelsStore } from './modelsStore';
import { buildCatalogFromProviderConfigs } from './ownKeyCatalog';
import { normalizePinnedModelIds, PINNED_MODELS_KEY, parsePinnedModelIds } from './pinnedModels';

/** Storage keys that earlier versions shared between accounts. */
const LEGACY_STORAGE_KEYS = ['quorvanel:provider-configs', PINNED_MODELS_KEY, 'quorvanel:cloud-model-overrides'];

/** The key for web search is stored with the providers, but isn't for a model. */
const SEARCH_PROVIDER_PREFIX = 'search:';

const CATALOG_RETRY_MS = 60_000;

removeLegacyModelStorageKeys();

/**
 * Loads the current account's providers, models and pins. Without an account, or if that fails, restores the built-in
 * state. Never rejects.
 */
export async function hydrateAccountModelState(): Promise<void> {
  removeLegacyModelStorageKeys();
  for (const provider of Object.keys(useModelsStore.getState().providerConfigs)) unregisterProvider(provider);

  const scope = currentAccountScope();
  if (!scope) {
    useModelsStore.setState(builtInModelsData());
    return;
  }
  try {
    const providerConfigs = dbService.isAvailable ? await loadProviderConfigs() : {};
    const pinnedModelIds = dbService.isAvailable
      ? await loadPinnedModelIds()
      : parsePinnedModelIds(readAccountStorage(getBrowserStorage(), PINNED_MODELS_KEY, scope));
    await openProviderAddresses(Object.values(providerConfigs));
    if (!isCurrentAccountScope(scope)) return;

    registerConfiguredProviders(Object.values(providerConfigs));
    const builtIn = builtInModelsData();
    useModelsStore.setState({
      ...builtIn,
      providerConfigs,
      catalog: buildCatalogFromProviderConfigs(providerConfigs),
      pinnedModelIds: pinnedModelIds ?? builtIn.pinnedModelIds,
    });
  } catch (error) {
    if (!isCurrentAccountScope(scope)) return;
    useModelsStore.setState(builtInModelsData());
    console.warn('[ModelsStore] Account model-state hydration failed:', error);
  }
}

/**
 * Loads the cloud's list of models, and tries again every minute until that succeeds. The app may have started offline,
 * and may run for days.
 */
export async function bringCloudModelCatalog(isCurrent: () => boolean): Promise<void> {
  while (isCurrent() && !(await refreshCloudModelCatalog())) await pause(CATALOG_RETRY_MS);
}

/**
 * Updates the catalogue with the models that the cloud offers. Resolves to false, without any change, if the cloud
 * doesn't respond.
 */
export async function refreshCloudModelCatalog(): Promise<boolean> {
  const reply = await modelsApi.list();
  if (reply.success && reply.data.length > 0) useModelsStore.getState().applyServerCloudCatalog(reply.data);
  return reply.success;
}

function removeLegacyModelStorageKeys(): void {
  for (const key of LEGACY_STORAGE_KEYS) removeStorageKey(getBrowserStorage(), key);
}

async function loadProviderConfigs(): Promise<Record<string, ProviderConfig>> {
  const rows = (await dbService.providers.list()).filter((row) => !row.provider.startsWith(SEARCH_PROVIDER_PREFIX));
  const configs = await Promise.all(rows.map(loadProviderConfig));
  return Object.fromEntries(configs.map((config) => [config.provider, config]));
}

async function loadProviderConfig(row: ProviderRow): Promise<ProviderConfig> {
  const [customModels, discoveredModels] = await Promise.all([
    dbService.providers.listCustomModels(row.id),
    dbService.providers.listDiscoveredModels(row.id),
  ]);
  return {
    provider: row.provider,
    apiKey: row.api_key,
    baseUrl: row.base_url,
    isVerified: row.is_verified === 1,
    enabled: row.enabled !== 0,
    customModels: customModels.map(toCustomModel),
    discoveredModels: discoveredModels.map(toDiscoveredModel),
  };
}

/** Resolves to null if the user has never changed the pins. */
async function loadPinnedModelIds(): Promise<string[] | null> {
  const [ids, isCustomized] = await Promise.all([
    dbService.pinnedModels.list(),
    dbService.settings.get('models.pinned-models-customized.v1', false),
  ]);
  return isCustomized || ids.length > 0 ? normalizePinnedModelIds(ids) : null;
}

function toCustomModel(row: CustomModelRow): CustomModel {
  return { modelId: row.model_id, displayName: row.display_name, supportsThinking: row.supports_thinking === 1 };
}

function toDiscoveredModel(row: DiscoveredModelRow): DiscoveredModel {
  return {
    modelId: row.model_id,
    displayName: row.display_name,
    contextWindow: row.context_window,
    capabilities: parseCapabilities(row.capabilities_json),
  };
}

function parseCapabilities(json: string): string[] {
  try {
    const capabilities: unknown = JSON.parse(json);
    return Array.isArray(capabilities) ? capabilities.filter((it) => typeof it === 'string') : [];
  } catch {
    // The capabilities are only a hint, so the model works without them.
    return [];
  }
}

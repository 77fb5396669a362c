import { create } from 'zustand';
import { currentAccountScope, isCurrentAccountScope } from '../../foundation/account/currentAccountScope';
import type { ServerModelEntry } from '../../foundation/api/modelsApi';
import type { ModelDescriptor, ProviderConfig } from '../../foundation/records/model';
import { dbService } from '../../persistence/dbService';
import { registerConfiguredProviders, unregisterProvider } from '../providers/providerFactory';
import { mergeServerCloudCatalog } from './cloudCatalog';
import { LEGACY_MODEL_ID_MAP } from './legacyModelIds';
import { MODEL_CATALOG } from './modelCatalog';
import { isProviderOwnModelId } from './modelIds';
import { isModelVisible } from './modelOrder';
import { buildProviderModelEntries } from './ownKeyCatalog';
import { DEFAULT_PINNED_MODEL_IDS, persistPinnedModelIds } from './pinnedModels';

interface ModelsData {
  /** All models of this account, in display order. */
  catalog: readonly ModelDescriptor[];
  pinnedModelIds: readonly string[];
  /** Whether `catalog` contains the server's models, not only those that shipped with the app. */
  cloudCatalogSynced: boolean;
  /** The providers that use the user's own API keys, by provider key. */
  providerConfigs: Readonly<Record<string, ProviderConfig>>;
}

interface ModelsState extends ModelsData {
  /** Whether the cloud offers the model. Models on the user's own key are always enabled. */
  isModelEnabled(model: ModelDescriptor): boolean;
  /** Updates the cloud models in the catalogue from the server's list. */
  applyServerCloudCatalog(entries: readonly ServerModelEntry[]): void;
  getPinnedModels(): ModelDescriptor[];
  getOtherModels(): ModelDescriptor[];
  getAvailableModels(): ModelDescriptor[];
  isModelAvailable(id: string): boolean;
  isModelAccessible(id: string): boolean;
  isProviderConfigured(provider: string): boolean;
  /** Also finds a model by its server id, by its id in the other source, or by a retired id. */
  getModelById(id: string): ModelDescriptor | undefined;
  getCloudModels(): ModelDescriptor[];
  getApiKeyModels(): ModelDescriptor[];
  /** These three reject without a signed-in account, or if another account signs in while they save. */
  setProviderConfig(config: ProviderConfig): Promise<void>;
  removeProviderConfig(provider: string): Promise<void>;
  toggleProviderEnabled(provider: string): Promise<void>;
  pinModel(id: string): void;
  unpinModel(id: string): void;
}

export function builtInModelsData(): ModelsData {
  return {
    catalog: MODEL_CATALOG,
    pinnedModelIds: DEFAULT_PINNED_MODEL_IDS,
    cloudCatalogSynced: false,
    providerConfigs: {},
  };
}

function providerConfigRowId(provider: string): string {
  return `pc-${provider}`;
}

export const useModelsStore = create<ModelsState>()((set, get) => ({
  ...builtInModelsData(),

  isModelEnabled: (model) => model.source !== 'cloud' || model.defaultEnabled !== false,

  applyServerCloudCatalog(entries) {
    const catalog = mergeServerCloudCatalog(get().catalog, entries);
    if (catalog) set({ catalog, cloudCatalogSynced: true });
  },

  getPinnedModels() {
    const { catalog, pinnedModelIds } = get();
    return pinnedModelIds
      .map((id) => catalog.find((model) => model.id === id))
      .filter((model) => model !== undefined)
      .filter(isModelVisible);
  },

  getOtherModels() {
    const { catalog, pinnedModelIds } = get();
    return catalog.filter((model) => isModelVisible(model) && !pinnedModelIds.includes(model.id));
  },

  getAvailableModels: () => get().catalog.filter((model) => isAvailable(model, get())),

  isModelAvailable: (id) => get().catalog.some((model) => model.id === id && isAvailable(model, get())),

  isModelAccessible: (id) => get().isModelAvailable(id),

  isProviderConfigured: (provider) => get().providerConfigs[provider]?.isVerified ?? false,

  getModelById(id) {
    const { catalog } = get();
    const currentId = LEGACY_MODEL_ID_MAP.get(id);
    return (
      catalog.find((model) => model.id === id) ??
      catalog.find((model) => model.cloudModelId === id || model.id === `cloud-${id}` || `cloud-${model.id}` === id) ??
      catalog.find((model) => model.id === currentId)
    );
  },

  getCloudModels: () => get().catalog.filter((model) => model.source === 'cloud' && isModelVisible(model)),

  getApiKeyModels: () => get().catalog.filter((model) => model.source === 'api-key' && isModelVisible(model)),

  async setProviderConfig(config) {
    const { provider } = config;
    await saveForAccount('The active account changed while saving provider configuration', () =>
      dbService.providers.replaceConfiguration({ ...config, id: providerConfigRowId(provider) }),
    );
    updateRegistry(config);
    set((state) => ({
      providerConfigs: { ...state.providerConfigs, [provider]: config },
      catalog: [...withoutOwnModels(state.catalog, provider), ...buildProviderModelEntries(provider, config)],
    }));
  },

  async removeProviderConfig(provider) {
    await saveForAccount('The active account changed while disconnecting the provider', () =>
      dbService.providers.delete(provider),
    );
    unregisterProvider(provider);
    set((state) => {
      const { [provider]: _removed, ...providerConfigs } = state.providerConfigs;
      return { providerConfigs, catalog: withoutOwnModels(state.catalog, provider) };
    });
  },

  async toggleProviderEnabled(provider) {
    const stored = get().providerConfigs[provider];
    const enabled = stored?.enabled === false;
    await saveForAccount('The active account changed while updating the provider', async () => {
      if (stored) await dbService.providers.setEnabled(provider, enabled);
    });
    const current = get().providerConfigs[provider];
    if (!stored || !current) return;
    const config = { ...current, enabled };
    updateRegistry(config);
    set((state) => ({ providerConfigs: { ...state.providerConfigs, [provider]: config } }));
  },

  pinModel(id) {
    const { pinnedModelIds } = get();
    const ids = pinnedModelIds.includes(id) ? pinnedModelIds : [...pinnedModelIds, id];
    persistPinnedModelIds(ids);
    set({ pinnedModelIds: ids });
  },

  unpinModel(id) {
    const ids = get().pinnedModelIds.filter((pinned) => pinned !== id);
    persistPinnedModelIds(ids);
    set({ pinnedModelIds: ids });
  },
}));

/** Whether the provider can be used: its key was verified, and the user hasn't switched it off. */
export function isProviderUsable(config: ProviderConfig | undefined): boolean {
  return config?.isVerified === true && config.enabled !== false;
}

function isAvailable(model: ModelDescriptor, state: ModelsState): boolean {
  if (!isModelVisible(model)) return false;
  return model.source === 'api-key'
    ? isProviderUsable(state.providerConfigs[model.provider])
    : state.isModelEnabled(model);
}

/** Registers the provider again, so that it can't continue with an old key. */
function updateRegistry(config: ProviderConfig): void {
  unregisterProvider(config.provider);
  registerConfiguredProviders([config]);
}

function withoutOwnModels(catalog: readonly ModelDescriptor[], provider: string): ModelDescriptor[] {
  return catalog.filter((model) => model.source !== 'api-key' || !isProviderOwnModelId(provider, model.id));
}

/**
 * Writes to the local database, if there is one. Rejects if no account is signed in, or another one in the meantime.
 */
async function saveForAccount(accountChangedMessage: string, save: () => Promise<unknown>): Promise<void> {
  const scope = currentAccountScope();
  if (!scope) throw new Error('A verified account is required');
  if (dbService.isAvailable) await save();
  if (!isCurrentAccountScope(scope)) throw new Error(accountChangedMessage);
}

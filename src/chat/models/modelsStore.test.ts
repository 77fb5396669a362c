/*
 * Runs the real store against the real provider registry and checks that catalogue, configs, pins
 * and registered providers change together. Only the edges are replaced: the window bridge that
 * answers database calls, the API client, the console and the timers. Each test starts with the
 * built-in data, an empty registry and the account "ann". Several tests switch the account inside
 * a database answer, which puts the change exactly between the start of an operation and its
 * result.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { Answers } from '../../../common/bridge/bridgeTypes';
import { installFakeWindow } from '../../foundation/account/accountPeers.testing';
import { useUserStore } from '../../foundation/account/userStore';
import { apiClient } from '../../foundation/api/apiClient';
import type { ModelDescriptor, ProviderConfig } from '../../foundation/records/model';
import { providerRegistry } from '../providers/providerRegistry';
import { bringCloudModelCatalog, hydrateAccountModelState, refreshCloudModelCatalog } from './accountModelState';
import { dedupeModelsByDisplayName, findSeeingModel, getUsableTextModels, isModelUsable } from './modelAccess';
import { builtInModelsData, useModelsStore } from './modelsStore';
import { DEFAULT_PINNED_MODEL_IDS, normalizePinnedModelIds } from './pinnedModels';

/**
 * This is the function, not a snapshot, so each `models()` reads the state as it is after the
 * latest action.
 */
const models = useModelsStore.getState;
const openai: ProviderConfig = { provider: 'openai', apiKey: 'key', baseUrl: null, isVerified: true };

/**
 * `setState` merges, so a guest keeps the `currentUser` of the account before, and only `isGuest`
 * tells them apart.
 */
function signIn(id: string | null) {
  const account = id ? { currentUser: { id } as never, isAuthenticated: true, isGuest: false } : { isGuest: true };
  useUserStore.setState({ isHydrated: true, ...account });
}

// The registry lives outside the store, so resetting the store alone would leave providers of the
// previous test registered. The merge keeps the store's actions.
beforeEach(() => {
  useModelsStore.setState(builtInModelsData());
  for (const { id } of providerRegistry.getAllProviders()) providerRegistry.unregister(id);
  signIn('ann');
});

// An exact id wins over the other source, and the retired ids come last. `cloud-kimi-k3` finds
// `kimi-k3` because adding the prefix to the model's own id gives the requested one. `constructor`
// must not hit a property that plain objects inherit.
test.each([
  ['gpt-5.6-sol', 'gpt-5.6-sol'],
  ['cloud-gpt-5.6-sol', 'cloud-gpt-5.6-sol'],
  ['global.anthropic.claude-opus-4-8', 'cloud-claude-opus-4-8'],
  ['gpt-5.5', 'gpt-5.6-sol'],
  ['cloud-gpt-5.5', 'cloud-gpt-5.6-sol'],
  ['cloud-kimi-k3', 'kimi-k3'],
  ['constructor', undefined],
])('the id %s finds %s', (id, expected) => {
  expect(models().getModelById(id)?.id).toBe(expected);
});

describe('a provider', () => {
  test('is registered only while it is verified and enabled', async () => {
    const discoveredModels = [{ modelId: 'gpt-9', displayName: 'GPT 9', contextWindow: 0, capabilities: [] }];
    await models().setProviderConfig({ ...openai, discoveredModels });
    // A provider's own models are appended, so the discovered one is last.
    expect(models().catalog.at(-1)?.id).toBe('discovered-openai-gpt-9');
    expect(providerRegistry.hasProvider('openai')).toBe(true);
    expect(models().isModelAvailable('gpt-5.6-sol')).toBe(true);

    // `enabled` isn't set in this config, which counts as switched on. The first toggle therefore
    // stores false, and the second one true.
    await models().toggleProviderEnabled('openai');
    expect(providerRegistry.hasProvider('openai')).toBe(false);
    expect(models().isModelAvailable('gpt-5.6-sol')).toBe(false);
    await models().toggleProviderEnabled('openai');
    expect(providerRegistry.hasProvider('openai')).toBe(true);

    // The new config replaces the old one completely, so the discovered model leaves the catalogue
    // here too.
    await models().setProviderConfig({ ...openai, apiKey: 'untested', isVerified: false });
    expect(providerRegistry.hasProvider('openai')).toBe(false);

    // Only models added for the provider go. The built-in OpenAI models stay in the catalogue,
    // though they are unavailable without a key.
    await models().removeProviderConfig('openai');
    expect(models().catalog).toEqual(builtInModelsData().catalog);
    expect(models().providerConfigs).toEqual({});
  });

  test('is not saved for a guest, or if another account signs in during the write', async () => {
    signIn(null);
    await expect(models().setProviderConfig(openai)).rejects.toThrow('A verified account is required');
    signIn('ann');
    installFakeWindow({
      'db:providers:replace': () => {
        // The write itself succeeds, but the scope taken before it no longer matches. The store
        // has to reject before it touches the registry or its state, or Bea would get Ann's key.
        signIn('bea');
        return { success: true, data: {} };
      },
    });
    await expect(models().setProviderConfig(openai)).rejects.toThrow('The active account changed');
    expect(models().providerConfigs).toEqual({});
  });
});

describe('the state of an account', () => {
  const row = {
    id: 'pc-openai',
    provider: 'openai',
    api_key: 'key',
    base_url: null,
    is_verified: 1,
    enabled: 1,
  } as const;
  // The rows include things that must not spoil the load: a provider that isn't for models,
  // capabilities that aren't valid JSON, and a pin of an unknown model.
  const answers: Answers = {
    'db:providers:list': () => ({ success: true, data: [row, { ...row, provider: 'search:tavily' }] }),
    'db:custom-models:list': () => ({ success: true, data: [{ model_id: 'mine', display_name: 'Mine' }] }),
    'db:discovered-models:list': () => ({
      success: true,
      data: [{ model_id: 'gpt-9', display_name: 'GPT 9', context_window: 5, capabilities_json: '{broken' }],
    }),
    'db:pinned-models:list': () => ({ success: true, data: ['cloud-gpt-5.5', 'custom-openai-mine', 'gone'] }),
    'db:settings:get': () => ({ success: true, data: true }),
  };

  test('is loaded from its database', async () => {
    installFakeWindow(answers);
    await hydrateAccountModelState();
    expect(Object.keys(models().providerConfigs)).toEqual(['openai']);
    expect(providerRegistry.getAllProviders().map(({ id }) => id)).toEqual(['openai']);
    // Discovered models come before custom ones.
    expect(
      models()
        .catalog.slice(-2)
        .map(({ id }) => id),
    ).toEqual(['discovered-openai-gpt-9', 'custom-openai-mine']);
    // The retired id is replaced by its successor, the custom id is kept by its form, and `gone`
    // is dropped because it is neither known nor prefixed as a cloud model.
    expect(models().pinnedModelIds).toEqual(['cloud-gpt-5.6-sol', 'custom-openai-mine']);

    signIn(null);
    await hydrateAccountModelState();
    // Compares only the data, since the store also contains its actions.
    expect(models()).toMatchObject(builtInModelsData());
    expect(providerRegistry.getAllProviders()).toEqual([]);
  });

  test('is dropped if another account signs in while it is loading', async () => {
    installFakeWindow({
      ...answers,
      'db:settings:get': () => {
        // All other answers are valid, so only the change of account can be the reason that
        // nothing is loaded.
        signIn('bea');
        return { success: true, data: true };
      },
    });
    await hydrateAccountModelState();
    expect(models()).toMatchObject(builtInModelsData());
    expect(providerRegistry.getAllProviders()).toEqual([]);
  });

  test('is the built-in one if the database fails', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    installFakeWindow({ 'db:providers:list': () => ({ success: false, error: 'locked' }) });
    await hydrateAccountModelState();
    expect(models()).toMatchObject(builtInModelsData());
    expect(warn).toHaveBeenCalledWith('[ModelsStore] Account model-state hydration failed:', new Error('locked'));
  });
});

test("the cloud's list decides which cloud models are usable", async () => {
  vi.spyOn(apiClient, 'get').mockResolvedValue({
    success: true,
    data: {
      models: [
        { id: 'gpt-5.6-sol', default_enabled: true },
        { id: 'gpt-5.6-luna', default_enabled: false },
      ],
    },
  });
  await refreshCloudModelCatalog();
  expect(models().cloudCatalogSynced).toBe(true);
  // The server's ids have no prefix, but the catalogue's do. Luna is listed but off by default,
  // and without a configured key no model of the other source counts.
  expect(getUsableTextModels().map(({ id }) => id)).toEqual(['cloud-gpt-5.6-sol']);
  // The caller's record may be older than the list.
  const oldRecord = builtInModelsData().catalog.find(({ id }) => id === 'cloud-gpt-5.6-luna');
  // If the record weren't found, the expression would be undefined and the test would fail.
  expect(oldRecord && isModelUsable(oldRecord)).toBe(false);
});

test("the cloud's list is requested again if the first request fails", async () => {
  vi.useFakeTimers();
  vi.spyOn(apiClient, 'get')
    .mockResolvedValueOnce({ success: false, error: { code: 'NETWORK_ERROR', message: '' } })
    .mockResolvedValue({ success: true, data: { models: [{ id: 'gpt-5.6-sol' }] } });
  // Not awaited yet: with fake timers, a wait before the second request ends only when the timers
  // are run below.
  const list = bringCloudModelCatalog(() => true);
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  await list;
  expect(models().cloudCatalogSynced).toBe(true);
});

const llama = { modelId: 'llama', displayName: 'Llama', contextWindow: 0, capabilities: [] };
test.each([
  { server: 'the provider itself', own: {}, source: 'api-key' },
  {
    server: 'a server with other models',
    own: { baseUrl: 'http://192.168.0.7:8080/v1', discoveredModels: [llama] },
    source: 'cloud',
  },
])('with a key for $server, the model offered for images is one that can answer', ({ own, source }) => {
  useModelsStore.setState({ providerConfigs: { openai: { ...openai, ...own } } });
  // The first model belongs to another provider, which has no key here, so the answer depends on
  // the OpenAI config alone.
  const current = { ...models().catalog[0], source: 'api-key' } as ModelDescriptor;
  expect(findSeeingModel(current)?.source).toBe(source);
  // A chat with a model on the user's own server must not move to a company for an image.
  const isOnOwnServer = 'baseUrl' in own;
  // The first case must find a model, and the second must find none.
  expect(findSeeingModel({ ...current, provider: 'openai' }) === undefined).toBe(isOnOwnServer);
});

test('if a model runs in the cloud and on a key, only the one on the key is kept', () => {
  const opus = models().catalog.filter(({ displayName }) => displayName === 'Claude Opus 4.8');
  const other = models().catalog.slice(0, 1);
  // The DeepSeek model stays although it runs in the cloud, because no other model in this list
  // has its name.
  expect(dedupeModelsByDisplayName([...opus, ...other]).map(({ id }) => id)).toEqual([
    'claude-opus-4-8',
    'cloud-deepseek-v4-flash',
  ]);
});

// Null means that the list is unusable, while an empty list is a valid choice. `cloud-new`
// survives only beside a known id such as `grok-4.6`; alone it would make the list invalid. Both
// retired ids lead to the same model, so one pin remains.
test.each([
  [
    'the default if it is an earlier default',
    ['cloud-gpt-5.6-sol', ...DEFAULT_PINNED_MODEL_IDS.slice(1)],
    DEFAULT_PINNED_MODEL_IDS,
  ],
  ['empty if the user has unpinned everything', [], []],
  ['invalid if it has only unknown models', ['gone', 5], null],
  ['kept with cloud models that only the server lists', ['cloud-new', 'grok-4.6'], ['cloud-new', 'grok-4.6']],
  ['updated from retired models, without duplicates', ['gpt-5.5', 'gpt-5.4'], ['gpt-5.6-sol']],
])('a stored list of pins is %s', (_rule, stored, expected) => {
  expect(normalizePinnedModelIds(stored)).toEqual(expected);
});

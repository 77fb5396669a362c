import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { builtInModelsData, useModelsStore } from '../../chat/models/modelsStore';
import { startProviderServer } from '../../chat/providers/providerServer.testing';
import { useUserStore } from '../../foundation/account/userStore';
import { type ProviderDraft, verifyAndSaveProvider } from './verifyAndSaveProvider';

const server = await startProviderServer();
afterAll(() => server.close());

const draft: ProviderDraft = { provider: 'mistral', apiKey: 'right', baseUrl: server.url, customModels: [] };
const storedConfig = () => useModelsStore.getState().providerConfigs.mistral;

beforeEach(() => {
  useModelsStore.setState(builtInModelsData());
  useUserStore.setState({
    isHydrated: true,
    isAuthenticated: true,
    isGuest: false,
    currentUser: { id: 'ann' } as never,
  });
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('a key is stored with the models that it opens, and stays when the next one is refused', async () => {
  expect(await verifyAndSaveProvider(draft)).toBe(1);
  expect(storedConfig()).toMatchObject({
    apiKey: 'right',
    isVerified: true,
    discoveredModels: [{ modelId: 'scripted-model' }],
  });

  server.answer(401, { error: { message: 'Wrong key' } });
  expect(await verifyAndSaveProvider({ ...draft, apiKey: 'wrong' })).toEqual({
    reason: 'Wrong key',
    isNobodyThere: false,
  });
  expect(storedConfig()).toMatchObject({ apiKey: 'right' });
});

test('a provider that cannot list its models now keeps those it has, and a disabled one stays disabled', async () => {
  await verifyAndSaveProvider(draft);
  await useModelsStore.getState().toggleProviderEnabled('mistral');
  server.answer(200, {});
  server.answer(500, 'no list today');
  expect(await verifyAndSaveProvider({ ...draft, apiKey: 'newer' })).toBe(0);
  expect(storedConfig()).toEqual({
    provider: 'mistral',
    apiKey: 'newer',
    baseUrl: server.url,
    isVerified: true,
    enabled: false,
    discoveredModels: [expect.objectContaining({ modelId: 'scripted-model' })],
  });

  server.answer(200, {});
  server.answer(200, { data: [] });
  await verifyAndSaveProvider(draft);
  expect(storedConfig()).not.toHaveProperty('discoveredModels');
});

test('what the settings list can be chosen, also when the provider tells nobody its models', async () => {
  server.answer(200, {});
  server.answer(404, 'no list');
  await verifyAndSaveProvider({ ...draft, provider: 'volcengine' });
  const { isModelAvailable } = useModelsStore.getState();
  expect(isModelAvailable('discovered-volcengine-doubao-seed-2-1-pro-260628')).toBe(true);
});

test('an address with the path of the chat in it is taken as it was meant', async () => {
  const { origin } = new URL(server.url);
  await verifyAndSaveProvider({ ...draft, baseUrl: `${origin}/api/chat/completions/` });
  expect(server.requests.slice(-2).map(({ path }) => path)).toEqual(['/api/chat/completions', '/api/models']);
});

test('an address where no provider answers says nothing against the key', async () => {
  server.answer(404, '<h1>Nothing here</h1>');
  server.answer(200, '<h1>Welcome</h1>');
  expect(await verifyAndSaveProvider(draft)).toMatchObject({ isNobodyThere: true });
  expect(await verifyAndSaveProvider({ ...draft, baseUrl: 'http://127.0.0.1:9' })).toMatchObject({
    isNobodyThere: true,
  });
});

/*
 * Checks how a provider's address and its listed models together decide whether it counts as the
 * user's own server. Each row is put into the models store as the openai configuration, which
 * `isOwnServer` then reads through its default argument.
 */
import { expect, test } from 'vitest';
import { isOwnServer } from './isOwnServer';
import { useModelsStore } from './modelsStore';

test.each([
  { baseUrl: null, models: ['llama'], isOwn: false },
  { baseUrl: 'http://localhost:8080/v1', models: ['gpt-5.6-luna'], isOwn: true },
  { baseUrl: 'http://127.0.0.1:8080', models: [], isOwn: true },
  { baseUrl: 'http://[::1]:8080', models: [], isOwn: true },
  { baseUrl: 'https://10.0.0.7', models: ['gpt-4o'], isOwn: true },
  { baseUrl: 'https://172.31.0.7', models: ['gpt-4o'], isOwn: true },
  { baseUrl: 'https://192.168.1.20/v1', models: ['gpt-4o'], isOwn: true },
  { baseUrl: 'https://[fd00::7]', models: ['gpt-4o'], isOwn: true },
  { baseUrl: 'https://workstation', models: ['gpt-4o'], isOwn: true },
  { baseUrl: 'https://workstation.local', models: ['gpt-4o'], isOwn: true },
  { baseUrl: 'https://llm.example.com', models: ['gemma-3-4b', 'openai/gpt-oss-20b'], isOwn: true },
  // A service that passes requests on to many companies, a proxy, and the same company in another region.
  { baseUrl: 'https://router.example.com', models: ['meta/llama-4', 'anthropic/claude-sonnet-4.6'], isOwn: false },
  { baseUrl: 'https://172.32.0.7', models: ['gpt-4o'], isOwn: false },
  { baseUrl: 'https://eu.api.openai.com/v1', models: ['my-model'], isOwn: false },
])('a server at $baseUrl with the models $models is the own one: $isOwn', ({ baseUrl, models, isOwn }) => {
  const discoveredModels = models.map((id) => ({ modelId: id, displayName: id, contextWindow: 0, capabilities: [] }));
  const config = { provider: 'openai', apiKey: 'key', baseUrl, isVerified: true, discoveredModels };
  useModelsStore.setState({ providerConfigs: { openai: config } });
  expect(isOwnServer('openai')).toBe(isOwn);
});

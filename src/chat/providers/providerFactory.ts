import type { ProviderConfig } from '../../foundation/records/model';
import { MODEL_CATALOG } from '../models/modelCatalog';
import { customModelId } from '../models/modelIds';
import { AnthropicProvider } from './anthropicProvider';
import { DeepSeekProvider } from './deepSeekProvider';
import { GoogleProvider } from './googleProvider';
import { KimiProvider } from './kimiProvider';
import { MiniMaxProvider } from './miniMaxProvider';
import { MistralProvider } from './mistralProvider';
import { OpenAICompatibleProvider, type ProviderAccess } from './openAICompatibleProvider';
import { OpenAIProvider } from './openAIProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';
import { providerRegistry } from './providerRegistry';
import { XaiProvider } from './xaiProvider';

const PROVIDER_CLASSES = new Map<string, new (access: ProviderAccess) => OpenAICompatibleProvider>([
  ['anthropic', AnthropicProvider],
  ['minimax', MiniMaxProvider],
  ['mistral', MistralProvider],
  ['deepseek', DeepSeekProvider],
  ['xai', XaiProvider],
  ['openai', OpenAIProvider],
  ['google', GoogleProvider],
  ['kimi', KimiProvider],
]);

/** Also used to test a configuration before it is saved. Returns null for an unknown provider. */
export function createProvider(config: Omit<ProviderConfig, 'isVerified'>): OpenAICompatibleProvider | null {
  const { provider, apiKey, baseUrl } = config;
  const access = { apiKey, customBaseUrl: baseUrl, modelIdMap: modelIdMapOf(config) };
  const ProviderClass = PROVIDER_CLASSES.get(provider);
  if (ProviderClass) return new ProviderClass(access);
  if (!isKnownProvider(provider)) return null;
  const baseUrlOfProvider = PROVIDER_DEFAULT_BASE_URLS[provider];
  return new OpenAICompatibleProvider({ ...access, id: provider, displayName: provider, baseUrl: baseUrlOfProvider });
}

/** Replaces the provider registered under the same id. */
function registerConfiguredProvider(config: ProviderConfig): void {
  const provider = createProvider(config);
  if (provider) {
    providerRegistry.register(provider);
  } else {
    console.warn(
      `[LLM] Unknown provider "${config.provider}". No default base URL found. API key saved but provider not registered.`,
    );
  }
}

/** Registers the providers that can be used: verified, not switched off, and with a key. */
export function registerConfiguredProviders(configs: Iterable<ProviderConfig>): void {
  for (const config of configs) {
    if (config.isVerified && config.apiKey && config.enabled !== false) registerConfiguredProvider(config);
  }
}

export function unregisterProvider(id: string): void {
  providerRegistry.unregister(id);
}

function isKnownProvider(provider: string): provider is keyof typeof PROVIDER_DEFAULT_BASE_URLS {
  return Object.hasOwn(PROVIDER_DEFAULT_BASE_URLS, provider);
}

/**
 * Maps catalogue ids to the provider's own ids. The first one is used for testing the key, so custom models come first:
 * a custom address may have no others.
 */
function modelIdMapOf({ provider, customModels = [] }: Pick<ProviderConfig, 'provider' | 'customModels'>) {
  const builtIn = MODEL_CATALOG.filter((model) => model.source === 'api-key' && model.provider === provider);
  return Object.fromEntries([
    ...customModels.map(({ modelId }) => [customModelId(provider, modelId), modelId]),
    ...builtIn.map(({ id }) => [id, id]),
  ]);
}

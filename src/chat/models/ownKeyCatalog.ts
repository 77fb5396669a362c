import type { CustomModel, DiscoveredModel, ModelDescriptor, ProviderConfig } from '../../foundation/records/model';
import { shouldHideDiscoveredModel } from '../providers/shouldHideDiscoveredModel';
import { MODEL_CATALOG } from './modelCatalog';
import { customModelId, discoveredModelId } from './modelIds';

/** For models that say nothing about their context window. */
const DEFAULT_CONTEXT_TOKENS = 128_000;

/** Ids under which providers list models that the catalogue offers already, or has replaced. */
const KNOWN_PROVIDER_MODELS: Record<string, string[]> = {
  deepseek: ['deepseek-v4-flash', 'deepseek-v4-pro', 'deepseek-chat', 'deepseek-reasoner'],
  openai: [
    'gpt-6-astra',
    'gpt-5.6-sol',
    'gpt-5.6-terra',
    'gpt-5.6-luna',
    'gpt-5.5',
    'gpt-5.5-pro',
    'gpt-5.4',
    'gpt-5.4-mini',
    'gpt-5.4-nano',
  ],
  anthropic: ['claude-fable-5', 'claude-opus-4-8', 'claude-sonnet-4-6', 'claude-haiku-4-5'],
  google: [
    'gemini-3.1-pro-preview',
    'gemini-3.7-flash',
    'gemini-3.5-flash-lite',
    'gemini-3.5-flash',
    'gemini-3.1-flash-lite',
  ],
  xai: ['grok-4.6', 'grok-4.5', 'grok-4.3', 'grok-build-0.1', 'grok-imagine-image', 'grok-4', 'grok-4-latest'],
  mistral: ['mistral-medium-3-5', 'mistral-medium-2604', 'mistral-large-latest', 'mistral-large-2512', 'devstral-2512'],
  kimi: ['kimi-k3', 'kimi-k2.6', 'kimi-k2.5'],
  qwen: ['qwen3.8-max', 'qwen3.7-max', 'qwen3.7-plus', 'qwen3.7-flash', 'qwen3.5-flash'],
  minimax: ['minimax-m3', 'minimax-m2.7'],
  zhipu: ['glm-5.3', 'glm-5v-turbo', 'glm-5.1', 'glm-5', 'glm-4.6v'],
};

/** The built-in models, then those that each configured provider adds. */
export function buildCatalogFromProviderConfigs(configs: Readonly<Record<string, ProviderConfig>>): ModelDescriptor[] {
  const added = Object.entries(configs).flatMap(([provider, config]) => buildProviderModelEntries(provider, config));
  return [...MODEL_CATALOG, ...added];
}

export function buildProviderModelEntries(
  provider: string,
  { discoveredModels = [], customModels = [] }: Pick<ProviderConfig, 'discoveredModels' | 'customModels'>,
): ModelDescriptor[] {
  const isOffered = ({ modelId }: DiscoveredModel) =>
    !isKnownProviderModel(modelId, provider, MODEL_CATALOG) &&
    !customModels.some((custom) => custom.modelId === modelId) &&
    !shouldHideDiscoveredModel(provider, modelId);
  return [
    ...discoveredModels.filter(isOffered).map((model) => discoveredEntry(provider, model)),
    ...customModels.map((model) => customEntry(provider, model)),
  ];
}

function isKnownProviderModel(modelId: string, provider: string, catalog: readonly ModelDescriptor[]): boolean {
  const id = modelId.toLowerCase();
  const isListed = catalog.some(
    (model) => model.provider === provider && model.source === 'api-key' && model.id.toLowerCase() === id,
  );
  return isListed || (KNOWN_PROVIDER_MODELS[provider]?.includes(id) ?? false);
}

/** Tells models that always reason by the marks that their makers put into names. */
export function inferThinkingMode(modelId: string, displayName: string): 'native' | undefined {
  const marks = /\b(r1|thinking|o3|o4-mini|qwq)\b/i;
  return marks.test(modelId) || marks.test(displayName) ? 'native' : undefined;
}

function discoveredEntry(provider: string, model: DiscoveredModel): ModelDescriptor {
  return {
    id: discoveredModelId(provider, model.modelId),
    displayName: model.displayName,
    provider,
    source: 'api-key',
    maxTokens: model.contextWindow || DEFAULT_CONTEXT_TOKENS,
    supportsVision: model.capabilities.includes('vision'),
    thinkingMode: inferThinkingMode(model.modelId, model.displayName),
  };
}

function customEntry(provider: string, { modelId, displayName, supportsThinking }: CustomModel): ModelDescriptor {
  const name = displayName || modelId;
  return {
    id: customModelId(provider, modelId),
    displayName: name,
    provider,
    source: 'api-key',
    maxTokens: DEFAULT_CONTEXT_TOKENS,
    supportsVision: false,
    thinkingMode: supportsThinking ? 'native' : inferThinkingMode(modelId, name),
  };
}

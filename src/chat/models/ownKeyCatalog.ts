/*
 * Turns the models stored in a provider's config into catalogue entries with the source `api-key`.
 * Discovered models are filtered against the built-in catalogue, the replaced ids, the user's
 * custom models and the hiding rule, while custom models are all kept. The ids carry the provider,
 * so the store can later find and remove a provider's entries.
 */
import type { CustomModel, DiscoveredModel, ModelDescriptor, ProviderConfig } from '../../foundation/records/model';
import { OWN_KEY_PROVIDER_ENTRIES } from '../providers/providers';
import { shouldHideDiscoveredModel } from '../providers/shouldHideDiscoveredModel';
import { MODEL_CATALOG } from './modelCatalog';
import { customModelId, discoveredModelId } from './modelIds';

/** For models without a known context window. */
const DEFAULT_CONTEXT_TOKENS = 128_000;

/**
 * Ids are lower-cased before they are looked up here, so these lists must be in lower case to
 * match.
 */
const REPLACED_MODELS: ReadonlyMap<string, readonly string[]> = new Map(
  OWN_KEY_PROVIDER_ENTRIES.map(([id, { replacedModelIds }]) => [id, replacedModelIds]),
);

/** Returns the built-in models, then those that each configured provider adds. */
export function buildCatalogFromProviderConfigs(configs: Readonly<Record<string, ProviderConfig>>): ModelDescriptor[] {
  const added = Object.entries(configs).flatMap(([provider, config]) => buildProviderModelEntries(provider, config));
  return [...MODEL_CATALOG, ...added];
}

export function buildProviderModelEntries(
  provider: string,
  { discoveredModels = [], customModels = [] }: Pick<ProviderConfig, 'discoveredModels' | 'customModels'>,
): ModelDescriptor[] {
  // A custom model wins over a discovered one with the same id, but this comparison is
  // case-sensitive, unlike the one with the built-in models.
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
  // A cloud model with the same id doesn't count, because it doesn't use the user's key.
  const isListed = catalog.some(
    (model) => model.provider === provider && model.source === 'api-key' && model.id.toLowerCase() === id,
  );
  return isListed || (REPLACED_MODELS.get(provider)?.includes(id) ?? false);
}

/** Recognizes models that always reason by typical parts of their names. */
export function inferThinkingMode(modelId: string, displayName: string): 'native' | undefined {
  // The word boundaries let `DeepSeek-R1` and `o3-mini` match, but not `foo3`.
  const marks = /\b(r1|thinking|o3|o4-mini|qwq)\b/i;
  return marks.test(modelId) || marks.test(displayName) ? 'native' : undefined;
}

/**
 * A context window of 0 means unknown and becomes 128,000 tokens.
 */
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
  // An empty name falls back to the id.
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

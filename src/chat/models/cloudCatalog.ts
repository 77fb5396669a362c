import { CLOUD_MODEL_PREFIX } from '../../foundation/api/cloudModels';
import type { ServerModelEntry } from '../../foundation/api/modelsApi';
import type { ModelDescriptor } from '../../foundation/records/model';
import { inferCloudProvider } from './inferCloudProvider';
import { cloudModelIdOf } from './modelIds';
import { isVisibleModelId } from './modelOrder';
import { isReasoningEffort } from './reasoningEffort';

type ReasoningFields = Pick<ModelDescriptor, 'thinkingMode' | 'reasoningLevels' | 'defaultReasoningEffort'>;

/**
 * Updates the cloud models from the server's list: changes their limits, removes those that aren't in the list and adds
 * new ones at the end. Returns null if the list contains no known model, so that a wrong response can't empty the
 * catalogue.
 */
export function mergeServerCloudCatalog(
  catalog: readonly ModelDescriptor[],
  entries: readonly ServerModelEntry[],
): ModelDescriptor[] | null {
  const entryById = new Map(entries.map((entry) => [entry.id, entry]));
  const matchedIds = new Set<string>();

  const merged = catalog.flatMap((model) => {
    if (model.source !== 'cloud') return [model];
    const entry = entryById.get(cloudModelIdOf(model));
    if (!entry) return [];
    matchedIds.add(entry.id);
    return [withServerValues(model, entry)];
  });
  if (matchedIds.size === 0) return null;

  const newEntries = [...entryById.values()].filter(({ id }) => !matchedIds.has(id) && isVisibleModelId(id));
  return [...merged, ...newEntries.map(cloudCatalogEntryToDescriptor)];
}

export function cloudCatalogEntryToDescriptor(entry: ServerModelEntry): ModelDescriptor {
  const isImageModel = entry.kind ? entry.kind === 'image' : hasImageOutput(entry);
  return {
    id: CLOUD_MODEL_PREFIX + entry.id,
    cloudModelId: entry.id,
    attributionId: entry.attribution_id || undefined,
    attributionProvider: attributionProviderOf(entry),
    displayName: entry.display_name || entry.id,
    provider: inferCloudProvider(entry.provider, entry.id),
    source: 'cloud',
    defaultEnabled: entry.default_enabled,
    maxTokens: entry.context_window || 0,
    maxOutputTokens: entry.max_output_tokens,
    supportsVision: Boolean(entry.supports_vision),
    supportsNativeWebSearch: Boolean(entry.supports_web_search),
    ...(isImageModel && { modelKind: 'image', supportsImageReferences: true }),
    ...reasoningFieldsFromServer(entry.reasoning),
  };
}

/** Returns no fields if the model doesn't reason, or if this version doesn't support its reasoning mode. */
function reasoningFieldsFromServer(reasoning: ServerModelEntry['reasoning']): ReasoningFields {
  const thinkingMode = reasoning?.mode;
  if (thinkingMode !== 'optional' && thinkingMode !== 'native') return {};
  const levels = Array.isArray(reasoning?.levels) ? reasoning.levels.filter(isReasoningEffort) : [];
  return {
    thinkingMode,
    ...(levels.length > 0 && { reasoningLevels: levels }),
    ...(isReasoningEffort(reasoning?.default_level) && { defaultReasoningEffort: reasoning.default_level }),
  };
}

/** Replaces the values of a built-in model by the server's, except its name, provider and vision support. */
function withServerValues(model: ModelDescriptor, entry: ServerModelEntry): ModelDescriptor {
  const { thinkingMode, reasoningLevels, defaultReasoningEffort, ...rest } = model;
  const builtInReasoning = { thinkingMode, reasoningLevels, defaultReasoningEffort };
  return {
    ...rest,
    defaultEnabled: entry.default_enabled,
    maxTokens: entry.context_window || model.maxTokens,
    maxOutputTokens: entry.max_output_tokens ?? model.maxOutputTokens,
    attributionId: entry.attribution_id || undefined,
    attributionProvider: attributionProviderOf(entry),
    supportsNativeWebSearch: entry.supports_web_search ?? model.supportsNativeWebSearch === true,
    ...(entry.reasoning ? reasoningFieldsFromServer(entry.reasoning) : builtInReasoning),
  };
}

function attributionProviderOf(entry: ServerModelEntry): string {
  return inferCloudProvider(entry.attribution_provider || entry.provider, entry.attribution_id || entry.id);
}

function hasImageOutput(entry: ServerModelEntry): boolean {
  return Array.isArray(entry.output_modalities) && entry.output_modalities.includes('image');
}

import type { ModelDescriptor } from '../../foundation/records/model';
import { hasSearchApiKey } from '../../foundation/webSearch/searchStore';
import { providerRegistry } from '../providers/providerRegistry';
import { getUsableTextModels, isModelUsable } from './modelAccess';
import { DEFAULT_MODEL } from './modelCatalog';
import { loadCurrentModelPreferences } from './modelPreferences';
import { useModelsStore } from './modelsStore';
import { type ReasoningEffortByModel, resolveReasoningEffort } from './reasoningEffort';

export const DEFAULT_IMAGE_MODEL_ID = 'cloud-gpt-image-2';

/** The text model to use where no conversation decides: the user's last choice, else the best that is usable. */
export function resolveDefaultModel(): ModelDescriptor {
  const { globalModelId } = loadCurrentModelPreferences();
  const chosen = globalModelId ? useModelsStore.getState().getModelById(globalModelId) : undefined;
  if (chosen && chosen.modelKind !== 'image' && isModelUsable(chosen)) return chosen;
  const usable = getUsableTextModels();
  return usable.find((model) => model.id === DEFAULT_MODEL.id) ?? usable[0] ?? DEFAULT_MODEL;
}

/**
 * The usable model for a conversation that was held with `storedId`, or undefined. A model of a provider whose key is
 * gone continues as the same model in the cloud.
 */
export function resolveConversationModel(
  storedId: string,
  /** What `getModelById` answers for `storedId`. */
  found: ModelDescriptor | undefined,
  catalog: readonly ModelDescriptor[],
  isUsable: (model: ModelDescriptor) => boolean = isModelUsable,
): ModelDescriptor | undefined {
  if (found && isUsable(found)) return found;
  const ids = found?.source === 'api-key' ? [storedId, found.id] : [storedId];
  return catalog.find((model) => ids.some((id) => matchesCloudModel(model, id)) && isUsable(model));
}

/** Whether the composer shows thinking as on for a model. */
export function deriveThinkingEnabled(
  model: ModelDescriptor,
  effortByModel: ReasoningEffortByModel,
  preference: boolean = loadCurrentModelPreferences().thinkingEnabled,
): boolean {
  const effort = resolveReasoningEffort(model, effortByModel);
  return effort ? effort !== 'off' : thinkingDefaultForMode(model, preference);
}

export function thinkingDefaultForMode(model: ModelDescriptor, preference: boolean): boolean {
  return model.thinkingMode === 'native' || (model.thinkingMode === 'optional' && preference);
}

/** Whether the model, or the service behind it, searches the web by itself. */
export function modelHasNativeWebSearch(model: ModelDescriptor): boolean {
  if (model.source === 'cloud') return model.supportsNativeWebSearch === true;
  return providerRegistry.getProvider(model.provider)?.supportsNativeWebSearch?.(model.id) ?? false;
}

/** Whether a turn with this model can use web search at all. */
export function isWebSearchAvailable(model: ModelDescriptor): boolean {
  return modelHasNativeWebSearch(model) || (model.source !== 'cloud' && hasSearchApiKey());
}

/** Whether a message's model id names this model: cloud models go by several ids. */
export function isSameModel(modelId: string, model: ModelDescriptor): boolean {
  if (modelId === model.id) return true;
  const { attributionId } = model;
  return matchesCloudModel(model, modelId) || (attributionId !== undefined && modelId === `cloud-${attributionId}`);
}

export function matchesCloudModel(model: ModelDescriptor, id: string): boolean {
  if (model.source !== 'cloud') return false;
  return [model.id, model.cloudModelId, model.attributionId, model.id.replace(/^cloud-/, '')].includes(id);
}

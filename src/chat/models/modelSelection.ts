import type { ModelDescriptor } from '../../foundation/records/model';
import { hasSearchApiKey } from '../../foundation/webSearch/searchStore';
import { providerRegistry } from '../providers/providerRegistry';
import { ownServerOf } from './isOwnServer';
import { getUsableTextModels, isModelUsable } from './modelAccess';
import { DEFAULT_MODEL } from './modelCatalog';
import { isProviderOwnModelId } from './modelIds';
import { loadCurrentModelPreferences } from './modelPreferences';
import { useModelsStore } from './modelsStore';
import { type ReasoningEffortByModel, resolveReasoningEffort } from './reasoningEffort';

export const DEFAULT_IMAGE_MODEL_ID = 'cloud-gpt-image-2';

/** Returns the model for new chats: the user's last choice, otherwise the default model or the first usable one. */
export function resolveDefaultModel(): ModelDescriptor {
  const { globalModelId } = loadCurrentModelPreferences();
  const chosen = globalModelId ? useModelsStore.getState().getModelById(globalModelId) : undefined;
  if (chosen && chosen.modelKind !== 'image' && isModelUsable(chosen)) return chosen;
  const successor = resolveOnOwnServer(globalModelId);
  if (successor) return successor;
  const usable = getUsableTextModels();
  return usable.find((model) => model.id === DEFAULT_MODEL.id) ?? usable[0] ?? DEFAULT_MODEL;
}

/**
 * Returns a model on the same server of the user's as the stored one, which may no longer run there: such a server
 * often has only one model, and not always the same. Returns undefined for a model of a company.
 */
export function resolveOnOwnServer(storedId: string | null): ModelDescriptor | undefined {
  const server = ownServerOf(storedId);
  if (!server) return undefined;
  const stored = useModelsStore.getState().catalog.find(({ id }) => id === storedId);
  if (stored && isModelUsable(stored)) return stored;
  return getUsableTextModels().find(({ id }) => isProviderOwnModelId(server, id));
}

/**
 * Returns the usable model for a conversation that last used `storedId`, or undefined. If the provider's key was
 * removed, this is the same model in the cloud.
 */
export function resolveConversationModel(
  storedId: string,
  /** What `getModelById` returns for `storedId`. */
  found: ModelDescriptor | undefined,
  catalog: readonly ModelDescriptor[],
  isUsable: (model: ModelDescriptor) => boolean = isModelUsable,
): ModelDescriptor | undefined {
  if (found && isUsable(found)) return found;
  const ids = found?.source === 'api-key' ? [storedId, found.id] : [storedId];
  return catalog.find((model) => ids.some((id) => matchesCloudModel(model, id)) && isUsable(model));
}

/** Whether thinking is switched on for a model in the composer. */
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

/** Whether the model or its provider can search the web without the app's help. */
export function modelHasNativeWebSearch(model: ModelDescriptor): boolean {
  if (model.source === 'cloud') return model.supportsNativeWebSearch === true;
  return providerRegistry.getProvider(model.provider)?.supportsNativeWebSearch?.(model.id) ?? false;
}

/** Whether a turn with this model can use web search at all. */
export function isWebSearchAvailable(model: ModelDescriptor): boolean {
  return modelHasNativeWebSearch(model) || (model.source !== 'cloud' && hasSearchApiKey());
}

/** Whether a message's model id stands for this model. Cloud models have several ids. */
export function isSameModel(modelId: string, model: ModelDescriptor): boolean {
  if (modelId === model.id) return true;
  const { attributionId } = model;
  return matchesCloudModel(model, modelId) || (attributionId !== undefined && modelId === `cloud-${attributionId}`);
}

export function matchesCloudModel(model: ModelDescriptor, id: string): boolean {
  if (model.source !== 'cloud') return false;
  return [model.id, model.cloudModelId, model.attributionId, model.id.replace(/^cloud-/, '')].includes(id);
}

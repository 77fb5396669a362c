import { useShallow } from 'zustand/react/shallow';
import type { ModelDescriptor } from '../../foundation/records/model';
import { compareByProviderOrder, isModelVisible } from './modelOrder';
import { isProviderUsable, useModelsStore } from './modelsStore';

/** Whether the user may use the model's source at all. */
export function hasModelAccess(model: ModelDescriptor): boolean {
  return model.source !== 'api-key' || isProviderUsable(useModelsStore.getState().providerConfigs[model.provider]);
}

/** Whether a message could be sent to the model now. Asks the current catalogue, since the given record may be old. */
export function isModelUsable(model: ModelDescriptor): boolean {
  const { getModelById, isModelEnabled } = useModelsStore.getState();
  const current = getModelById(model.id) ?? model;
  return isModelVisible(current) && hasModelAccess(current) && isModelEnabled(current);
}

export function getUsableTextModels(): ModelDescriptor[] {
  return usableModels('text');
}

/** Draws the component again whenever the list changes. */
export function useUsableModels(kind: 'text' | 'image' = 'text'): ModelDescriptor[] {
  return useModelsStore(useShallow(() => usableModels(kind)));
}

/** One model for each provider and name. Where the same model runs in the cloud and on the user's key, the key wins. */
export function dedupeModelsByDisplayName(models: readonly ModelDescriptor[]): ModelDescriptor[] {
  const byName = new Map<string, ModelDescriptor>();
  for (const model of models) {
    const name = `${model.provider}\0${model.displayName}`;
    const kept = byName.get(name);
    if (!kept || (kept.source !== 'api-key' && model.source === 'api-key')) byName.set(name, model);
  }
  return [...byName.values()];
}

/** Answers the test; when it fails, shows the user where access can be had. */
export function ensureModelAccess(
  model: ModelDescriptor,
  isAllowed: (model: ModelDescriptor) => boolean,
  onDenied: (model: ModelDescriptor) => void = openModelsSettings,
): boolean {
  if (isAllowed(model)) return true;
  onDenied(model);
  return false;
}

function openModelsSettings(model: ModelDescriptor): void {
  if (model.source !== 'api-key') return;
  window.dispatchEvent(new CustomEvent('quorvanel:open-settings', { detail: { page: 'models' } }));
}

function usableModels(kind: 'text' | 'image'): ModelDescriptor[] {
  return useModelsStore
    .getState()
    .catalog.filter((model) => (model.modelKind === 'image') === (kind === 'image') && isModelUsable(model))
    .sort(compareByProviderOrder);
}

import { useUsableModels } from '../../../chat/models/modelAccess';
import { useModelsStore } from '../../../chat/models/modelsStore';
import type { ModelDescriptor } from '../../../foundation/records/model';

/** Returns the model's display name, or its id if the model no longer exists. */
export function useModelName(modelId: string | undefined): string {
  return useModelsStore(({ getModelById }) => (modelId && getModelById(modelId)?.displayName) || modelId || '');
}

/** Only cloud models: Agents reply in the cloud, which doesn't have the user's own API keys. */
export function useCloudTextModels(): ModelDescriptor[] {
  return useUsableModels().filter(({ source }) => source === 'cloud');
}

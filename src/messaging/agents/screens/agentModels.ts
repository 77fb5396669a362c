import { useUsableModels } from '../../../chat/models/modelAccess';
import { useModelsStore } from '../../../chat/models/modelsStore';
import type { ModelDescriptor } from '../../../foundation/records/model';

/** The name of a model as the rest of the app has it; a model that is gone keeps its id. */
export function useModelName(modelId: string | undefined): string {
  return useModelsStore(({ getModelById }) => (modelId && getModelById(modelId)?.displayName) || modelId || '');
}

/** Agents answer in the cloud, so the user's own keys don't help. */
export function useCloudTextModels(): ModelDescriptor[] {
  return useUsableModels().filter(({ source }) => source === 'cloud');
}

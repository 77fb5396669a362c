import { modelNameInId } from '../../chat/models/modelIds';
import { useModelsStore } from '../../chat/models/modelsStore';

const UNKNOWN_MODEL = 'Assistant';

/** Returns the name of a reply's model. For a model that is no longer offered, derives a name from its id. */
export function exportModelLabel(modelId: string | null): string {
  if (!modelId) return UNKNOWN_MODEL;
  const name = useModelsStore.getState().getModelById(modelId)?.displayName;
  if (name) return name;
  const words = modelNameInId(modelId)
    .replace(/^cloud-/, '')
    .split(/[-_]/)
    .filter(Boolean);
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(' ') || UNKNOWN_MODEL;
}

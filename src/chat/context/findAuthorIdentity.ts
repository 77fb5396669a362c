import type { ModelDescriptor } from '../../foundation/records/model';
import { isSameModel } from '../models/modelSelection';
import { inferProviderIdentity, modelProviderIdentity, type ProviderIdentity } from '../models/providerIdentity';

/**
 * Returns who made the model that wrote an earlier reply. If several models match, the turn's model takes precedence.
 */
export function findAuthorIdentity(
  modelId: string | null | undefined,
  turnModel: ModelDescriptor,
  catalog: readonly ModelDescriptor[],
): ProviderIdentity | undefined {
  if (!modelId) return undefined;
  const model =
    [turnModel, ...catalog].find((it) => it.id === modelId) ??
    [turnModel, ...catalog].find((it) => isSameModel(modelId, it));
  return (model && modelProviderIdentity(model)) ?? inferProviderIdentity(modelId);
}

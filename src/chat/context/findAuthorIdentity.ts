import type { ModelDescriptor } from '../../foundation/records/model';
import { isSameModel } from '../models/modelSelection';
import { inferProviderIdentity, modelProviderIdentity, type ProviderIdentity } from '../models/providerIdentity';

/** Who made the model that wrote an earlier reply. The model of the current turn goes first among its namesakes. */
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

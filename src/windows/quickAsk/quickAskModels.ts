import { cloudModelIdOf, DEFAULT_CLOUD_MODEL_ID } from '../../chat/models/modelIds';
import { compareByProviderOrder, isModelVisible } from '../../chat/models/modelOrder';
import type { ModelDescriptor } from '../../foundation/records/model';

/** Returns whether a question from a popup can be sent to the model. */
export function isQuickAskModelEligible(model: ModelDescriptor, availableApiModelIds: readonly string[]): boolean {
  if (model.modelKind === 'image' || !isModelVisible(model)) return false;
  return model.source === 'api-key' ? availableApiModelIds.includes(model.id) : model.defaultEnabled !== false;
}

/** Returns the first preferred model that can be asked. Otherwise the default model of new accounts, or any other. */
export function pickQuickAskModel(
  catalog: readonly ModelDescriptor[],
  preferredIds: readonly string[],
  availableApiModelIds: readonly string[],
): ModelDescriptor | undefined {
  const eligible = catalog
    .filter((model) => isQuickAskModelEligible(model, availableApiModelIds))
    .sort(compareByProviderOrder);
  const preferred = preferredIds.map((id) => eligible.find((model) => model.id === id)).find(Boolean);
  return preferred ?? eligible.find((model) => cloudModelIdOf(model) === DEFAULT_CLOUD_MODEL_ID) ?? eligible[0];
}

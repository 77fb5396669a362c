import { cloudModelIdOf, DEFAULT_CLOUD_MODEL_ID } from '../../chat/models/modelIds';
import { compareByProviderOrder, isModelVisible } from '../../chat/models/modelOrder';
import type { ModelDescriptor } from '../../foundation/records/model';

/** Whether a question from a popup can go to the model. */
export function isQuickAskModelEligible(model: ModelDescriptor, availableApiModelIds: readonly string[]): boolean {
  if (model.modelKind === 'image' || !isModelVisible(model)) return false;
  return model.source === 'api-key' ? availableApiModelIds.includes(model.id) : model.defaultEnabled !== false;
}

/** The first of the preferred models that can be asked, or else the one that a new account begins with. */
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

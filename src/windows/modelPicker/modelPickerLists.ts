import { compareByProviderOrder } from '../../chat/models/modelOrder';
import type { ModelDescriptor } from '../../foundation/records/model';
import { isQuickAskModelEligible } from '../quickAsk/quickAskModels';

interface ModelPickerLists {
  quickAccess: ModelDescriptor[];
  myModels: ModelDescriptor[];
  moreCloudModels: ModelDescriptor[];
}

/**
 * Returns each model that can be asked in exactly one of the lists. Models with the user's own API key can't be pinned.
 */
export function listPickerModels({
  catalog,
  pinnedModelIds,
  availableApiModelIds,
}: {
  catalog: readonly ModelDescriptor[];
  pinnedModelIds: readonly string[];
  availableApiModelIds: readonly string[];
}): ModelPickerLists {
  const models = catalog
    .filter((model) => isQuickAskModelEligible(model, availableApiModelIds))
    .sort(compareByProviderOrder);
  const cloudModels = models.filter(({ source }) => source !== 'api-key');
  return {
    quickAccess: pinnedModelIds.flatMap((id) => cloudModels.find((model) => model.id === id) ?? []),
    myModels: models.filter(({ source }) => source === 'api-key'),
    moreCloudModels: cloudModels.filter(({ id }) => !pinnedModelIds.includes(id)),
  };
}

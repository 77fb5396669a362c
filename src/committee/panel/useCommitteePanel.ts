import { dedupeModelsByDisplayName, useUsableModels } from '../../chat/models/modelAccess';
import { pickModels } from '../../chat/models/modelLists';
import type { ModelDescriptor } from '../../foundation/records/model';
import { useCommitteeStore } from '../committeeStore';

/**
 * Returns the models of the panel, and all that can be added. Models that can't be used now are left out, but stay
 * selected.
 */
export function useCommitteePanel(): { panel: ModelDescriptor[]; offered: ModelDescriptor[] } {
  const usable = useUsableModels();
  const selectedModelIds = useCommitteeStore((state) => state.selectedModelIds);
  const panel = pickModels(usable, selectedModelIds);
  // A model may be available both in the cloud and on the user's own key. If one of them is on the panel, it represents
  // both.
  const offered = dedupeModelsByDisplayName(usable).map(
    (model) =>
      panel.find(({ provider, displayName }) => provider === model.provider && displayName === model.displayName) ??
      model,
  );
  return { panel, offered };
}

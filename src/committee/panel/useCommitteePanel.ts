import { dedupeModelsByDisplayName, useUsableModels } from '../../chat/models/modelAccess';
import { pickModels } from '../../chat/models/modelLists';
import type { ModelDescriptor } from '../../foundation/records/model';
import { useCommitteeStore } from '../committeeStore';

/** Who sits on the panel, and who could. Models that can't be asked now are left out, but keep their place. */
export function useCommitteePanel(): { panel: ModelDescriptor[]; offered: ModelDescriptor[] } {
  const usable = useUsableModels();
  const selectedModelIds = useCommitteeStore((state) => state.selectedModelIds);
  const panel = pickModels(usable, selectedModelIds);
  // A model may run in the cloud and on the user's key. The one on the panel then stands for both.
  const offered = dedupeModelsByDisplayName(usable).map(
    (model) =>
      panel.find(({ provider, displayName }) => provider === model.provider && displayName === model.displayName) ??
      model,
  );
  return { panel, offered };
}

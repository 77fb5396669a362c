import type { ModelDescriptor, ReasoningEffort } from '../../foundation/records/model';
import type { GetChat, SetChat } from '../chatStore';
import { modelChoiceWithSearch } from '../modelChoice';
import { saveGlobalModelId, saveReasoningEffortByModel, saveThinkingEnabled } from '../models/modelPreferences';

export interface ModelActions {
  setModel(model: ModelDescriptor): void;
  setThinkingEnabled(isEnabled: boolean): void;
  /** For the sends from now on; not saved. */
  setWebSearchEnabled(isEnabled: boolean): void;
  setReasoningEffort(modelId: string, effort: ReasoningEffort): void;
}

export function modelActions(set: SetChat, get: GetChat): ModelActions {
  return {
    setModel(model) {
      const isImageModel = model.modelKind === 'image';
      if (!isImageModel) saveGlobalModelId(model.id);
      set((state) => ({
        ...modelChoiceWithSearch(model, state),
        ...(isImageModel && { preferredImageModelId: model.id }),
      }));
    },

    setThinkingEnabled(thinkingEnabled) {
      saveThinkingEnabled(thinkingEnabled);
      set({ thinkingEnabled });
    },

    setWebSearchEnabled: (webSearchEnabled) => set({ webSearchEnabled }),

    setReasoningEffort(modelId, effort) {
      const reasoningEffortByModel = { ...get().reasoningEffortByModel, [modelId]: effort };
      saveReasoningEffortByModel(reasoningEffortByModel);
      set((state) => ({
        reasoningEffortByModel,
        ...(state.currentModel.id === modelId && { thinkingEnabled: effort !== 'off' }),
      }));
    },
  };
}

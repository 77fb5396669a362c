import type { GetChat, ModelActions, SetChat } from '../chatStoreTypes';
import { runsOnOwnServer } from '../models/isOwnServer';
import { modelChoiceWithSearch } from '../models/modelChoice';
import { saveGlobalModelId, saveReasoningEffortByModel, saveThinkingEnabled } from '../models/modelPreferences';

export function modelActions(set: SetChat, get: GetChat): ModelActions {
  return {
    setModel(model) {
      const isImageModel = model.modelKind === 'image';
      if (!isImageModel) saveGlobalModelId(model.id);
      set((state) => ({
        // The server may later be replaced by a company's, which the user hasn't chosen.
        modelChosenFor: runsOnOwnServer(model) ? null : state.selectedConversationId,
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

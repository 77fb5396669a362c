import { useChatStore } from '../chatStore';
import { modelChoiceWithSearch } from './modelChoice';
import { loadCurrentModelPreferences, removeLegacyPreferenceKeys } from './modelPreferences';
import { DEFAULT_IMAGE_MODEL_ID, resolveDefaultModel } from './modelSelection';

/** Starts the chat with the model choices of the account whose data has just been loaded. */
export async function resetModelSelection(): Promise<void> {
  removeLegacyPreferenceKeys();
  const { reasoningEffortByModel } = loadCurrentModelPreferences();
  useChatStore.setState((state) => ({
    reasoningEffortByModel: { ...reasoningEffortByModel },
    preferredImageModelId: DEFAULT_IMAGE_MODEL_ID,
    newChatSurface: 'home',
    ...modelChoiceWithSearch(resolveDefaultModel(), { ...state, reasoningEffortByModel }),
  }));
}

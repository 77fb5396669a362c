import { useChatStore } from '../chatStore';
import { modelChoiceWithSearch } from './modelChoice';
import { loadCurrentModelPreferences, removeLegacyPreferenceKeys } from './modelPreferences';
import { DEFAULT_IMAGE_MODEL_ID, resolveDefaultModel } from './modelSelection';

/** Applies the current account's model preferences to the chat. Call this after loading the account's data. */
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

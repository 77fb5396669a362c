import type { StoreApi } from 'zustand';
import { beforeSessionEnds } from '../foundation/account/sessionEnd';
import { useUserStore } from '../foundation/account/userStore';
import { subscribeAccountChange } from '../foundation/api/apiClient';
import type { ChatStore } from './chatStoreTypes';
import { isModelUsable } from './models/modelAccess';
import { modelChoice, modelChoiceWithSearch } from './models/modelChoice';
import { resolveDefaultModel } from './models/modelSelection';
import { useModelsStore } from './models/modelsStore';
import { stopOwnKeyReplies, teardownChatStreams } from './turn/keepInterruptedReplies';

type Chat = Pick<StoreApi<ChatStore>, 'getState' | 'setState'>;

/** For as long as the page lives, nothing of one account goes on under another. */
export function watchAccount(chat: Chat): void {
  beforeSessionEnds(() => stopOwnKeyReplies(chat));
  subscribeAccountChange(() => teardownChatStreams(chat));
  useUserStore.subscribe(() => reconcileModelOnUserChange(chat));
  useModelsStore.subscribe((models, before) => {
    if (!models.cloudCatalogSynced || before.cloudCatalogSynced) return;
    takeChosenModel(chat);
    takeServerValues(chat);
  });
}

/** Another account may not have the model that a new chat would start with. */
function reconcileModelOnUserChange(chat: Chat): void {
  if (useUserStore.getState().isHydrated && !isModelUsable(chat.getState().currentModel)) takeChosenModel(chat);
}

/** Lets a new chat start with the model that the user chose last, which may be one that only the server's list knows. */
function takeChosenModel(chat: Chat): void {
  const { selectedConversationId, newChatSurface, currentModel } = chat.getState();
  if (selectedConversationId || newChatSurface === 'image') return;
  const model = resolveDefaultModel();
  if (model.id !== currentModel.id) chat.setState((state) => modelChoiceWithSearch(model, state));
}

/** What the current model can do has changed since the app shipped, and the server may refuse what it no longer takes. */
function takeServerValues(chat: Chat): void {
  const { currentModel } = chat.getState();
  const model = useModelsStore.getState().catalog.find(({ id }) => id === currentModel.id);
  if (model && model !== currentModel) chat.setState((state) => modelChoice(model, state));
}

import type { StoreApi } from 'zustand';
import { beforeSessionEnds } from '../foundation/account/sessionEnd';
import { useUserStore } from '../foundation/account/userStore';
import { subscribeAccountChange } from '../foundation/apiClient';
import type { ChatStore } from './chatStoreTypes';
import { isModelUsable } from './models/modelAccess';
import { modelChoiceWithSearch } from './models/modelChoice';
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
    if (models.cloudCatalogSynced && !before.cloudCatalogSynced) takeChosenModel(chat);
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

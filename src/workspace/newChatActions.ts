import { useChatStore } from '../chat/chatStore';
import { isModelUsable } from '../chat/models/modelAccess';
import { DEFAULT_IMAGE_MODEL_ID } from '../chat/models/modelSelection';
import { useModelsStore } from '../chat/models/modelsStore';
import { useCommitteeStore } from '../committee/committeeStore';
import type { ModelDescriptor } from '../foundation/records/model';

// The ways to a new chat that buttons, shortcuts and the history share. Each begins with a single model.

/** An empty chat to write in: a new conversation of the open project, else the blank surface. */
export function startNewChat(): void {
  useCommitteeStore.getState().setCommitteeMode(false);
  const { activeProjectId, createConversation, deselectConversation, setNewChatSurface } = useChatStore.getState();
  if (activeProjectId) {
    createConversation({ modelScope: 'text-default' });
  } else {
    deselectConversation();
    setNewChatSurface('blank');
  }
}

/** The greeting, outside of any project. */
export function exitToHome(): void {
  useCommitteeStore.getState().setCommitteeMode(false);
  const { exitProject, deselectConversation } = useChatStore.getState();
  exitProject();
  deselectConversation();
}

export function openImageCreation(): void {
  useCommitteeStore.getState().setCommitteeMode(false);
  useChatStore.getState().enterImageCreation(findImageModel());
}

/** The user's choice, else the default, else the first that can be used; one that still needs access rather than none. */
function findImageModel(): ModelDescriptor | undefined {
  const { catalog, getModelById, isModelEnabled } = useModelsStore.getState();
  const isImageModel = (model: ModelDescriptor | undefined) => model?.modelKind === 'image' && isModelEnabled(model);
  const preferred = getModelById(useChatStore.getState().preferredImageModelId);
  const offered = [getModelById(DEFAULT_IMAGE_MODEL_ID), ...catalog].filter(isImageModel);
  return [preferred, ...offered].find((model) => model && isImageModel(model) && isModelUsable(model)) ?? offered[0];
}

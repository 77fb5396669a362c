import { useChatStore } from '../chat/chatStore';
import { isModelUsable } from '../chat/models/modelAccess';
import { DEFAULT_IMAGE_MODEL_ID } from '../chat/models/modelSelection';
import { useModelsStore } from '../chat/models/modelsStore';
import { useCommitteeStore } from '../committee/committeeStore';
import type { ModelDescriptor } from '../foundation/records/model';
import { focusMessageField } from '../kit/useWritingFocus';

// The actions that start a new chat, shared by buttons, shortcuts and the history. All of them turn off committee mode
// and focus the message field. With a screen reader, typing alone wouldn't focus it.

/** Opens an empty chat. Its first question creates the conversation, in the project of the chat that was open. */
export function startNewChat(): void {
  useCommitteeStore.getState().setCommitteeMode(false);
  const { deselectConversation, setNewChatSurface } = useChatStore.getState();
  deselectConversation();
  setNewChatSurface('blank');
  focusMessageField();
}

/** Leaves the open project and shows the home page. */
export function exitToHome(): void {
  useCommitteeStore.getState().setCommitteeMode(false);
  const { exitProject, deselectConversation } = useChatStore.getState();
  exitProject();
  deselectConversation();
  focusMessageField();
}

export function openImageCreation(): void {
  useCommitteeStore.getState().setCommitteeMode(false);
  useChatStore.getState().enterImageCreation(findImageModel());
  focusMessageField();
}

/**
 * Returns the user's preferred model, or else the default, or else the first one that can be used. If none can be,
 * returns a model that still needs access.
 */
function findImageModel(): ModelDescriptor | undefined {
  const { catalog, getModelById, isModelEnabled } = useModelsStore.getState();
  const isImageModel = (model: ModelDescriptor | undefined) => model?.modelKind === 'image' && isModelEnabled(model);
  const preferred = getModelById(useChatStore.getState().preferredImageModelId);
  const offered = [getModelById(DEFAULT_IMAGE_MODEL_ID), ...catalog].filter(isImageModel);
  return [preferred, ...offered].find((model) => model && isImageModel(model) && isModelUsable(model)) ?? offered[0];
}

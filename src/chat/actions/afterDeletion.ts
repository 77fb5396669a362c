import type { ChatState } from '../chatState';
import { defaultModelChoice } from '../models/modelChoice';

/** Returns to the home surface, unless another conversation is still selected. */
export function afterDeletion(state: ChatState, deletedId: string): Partial<ChatState> {
  const { selectedConversationId, conversations } = state;
  if (selectedConversationId === null) return {};
  const wasSelected = selectedConversationId === deletedId;
  if (!wasSelected && conversations.some((it) => it.id === selectedConversationId)) return {};
  return {
    selectedConversationId: null,
    newChatSurface: 'home',
    orderedListComposerExpanded: false,
    ...defaultModelChoice(state),
    ...(wasSelected && { rightPanelTab: null, openArtifact: null, sourcesPanelMessageId: null }),
  };
}

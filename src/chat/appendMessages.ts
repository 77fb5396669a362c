/*
 * Computes the state after messages were added, without writing to the store. The caller has to
 * apply the result.
 */
import type { Conversation } from '../foundation/records/conversation';
import type { Message } from '../foundation/records/message';
import type { ChatState } from './chatState';
import { patchConversation } from './patchConversation';

/** Appends messages to a conversation, increases its message count and applies `changes` to it. */
export function appendMessages(
  state: Pick<ChatState, 'conversations' | 'messagesMap'>,
  conversationId: string,
  messages: readonly Message[],
  changes: Partial<Conversation>,
): Pick<ChatState, 'conversations' | 'messagesMap'> {
  // Two messages added to a count of 4 give 6, even if the list wasn't loaded. A messageCount in
  // `changes` would win.
  return {
    messagesMap: {
      ...state.messagesMap,
      [conversationId]: [...(state.messagesMap[conversationId] ?? []), ...messages],
    },
    ...patchConversation(state, conversationId, (conversation) => ({
      messageCount: conversation.messageCount + messages.length,
      ...changes,
    })),
  };
}

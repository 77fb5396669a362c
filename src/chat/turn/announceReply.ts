import type { Message } from '../../foundation/records/message';
import { chatServices } from '../chatServices';
import type { GetChat, SetChat } from '../chatStoreTypes';
import { titleSoFar } from '../context/titles';
import { revealChat } from '../revealChat';
import { notifyReplyComplete } from './notifications';
import type { Turn } from './turnTypes';

interface EndedTurn extends Pick<Turn, 'conversationId' | 'isRegeneration'> {
  model: Pick<Turn['model'], 'displayName'>;
}

/** Marks the conversation as unread and shows a notification, unless the user can already see the reply. */
export function announceReply(set: SetChat, get: GetChat, turn: EndedTurn, reply: Pick<Message, 'content'>): void {
  const { conversationId, model, isRegeneration } = turn;
  const { selectedConversationId, chatView, conversations, messagesMap } = get();
  const isCovered = chatView !== 'conversation' || chatServices().isChatAway();
  const isElsewhere = selectedConversationId !== conversationId || (isCovered && !isRegeneration);
  if (isElsewhere) {
    set((state) => ({ unreadConversations: { ...state.unreadConversations, [conversationId]: true } }));
  }
  const conversation = conversations.find((it) => it.id === conversationId);
  // Operating systems keep past notifications, some of them on disk, so no text of an anonymous chat may appear there.
  const isKept = !conversation?.ephemeral;
  notifyReplyComplete(
    {
      conversationTitle: conversation && isKept ? titleSoFar(conversation, messagesMap[conversationId] ?? []) : '',
      replyText: isKept ? reply.content : '',
      modelName: model.displayName,
    },
    // A focused window may show something else than the new reply, so the user is notified there, too.
    {
      force: isElsewhere && !isRegeneration,
      onClick: () => showConversation(get, conversationId),
    },
  );
}

/** Called when the user clicks a notification. */
export function showConversation(get: GetChat, conversationId: string): void {
  revealChat();
  get().selectConversation(conversationId);
}

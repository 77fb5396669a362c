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

/** Tells the user, who may be elsewhere by now. */
export function announceReply(set: SetChat, get: GetChat, turn: EndedTurn, reply: Pick<Message, 'content'>): void {
  const { conversationId, model, isRegeneration } = turn;
  const { selectedConversationId, chatView, conversations, messagesMap } = get();
  const isCovered = chatView !== 'conversation' || chatServices().isChatAway();
  const isElsewhere = selectedConversationId !== conversationId || (isCovered && !isRegeneration);
  if (isElsewhere) {
    set((state) => ({ unreadConversations: { ...state.unreadConversations, [conversationId]: true } }));
  }
  const conversation = conversations.find((it) => it.id === conversationId);
  // Desktops keep a list of notifications, some of them on the disk. Nothing of an anonymous chat may stay there.
  const isKept = !conversation?.ephemeral;
  notifyReplyComplete(
    {
      conversationTitle: conversation && isKept ? titleSoFar(conversation, messagesMap[conversationId] ?? []) : '',
      replyText: isKept ? reply.content : '',
      modelName: model.displayName,
    },
    // A focused window that shows something else hides the new reply just as well as one without the focus.
    {
      force: isElsewhere && !isRegeneration,
      onClick: () => showConversation(get, conversationId),
    },
  );
}

/** What a click on a notification does. */
export function showConversation(get: GetChat, conversationId: string): void {
  revealChat();
  get().selectConversation(conversationId);
}

import type { Message } from '../../foundation/records/message';
import { chatServices } from '../chatServices';
import type { GetChat, SetChat } from '../chatStoreTypes';
import { titleSoFar } from '../context/titles';
import { revealChat } from '../revealChat';
import { isCurrentStream } from './activeStreams';
import { notifyReplyComplete, notifyReplyFailed } from './notifications';
import { settleReply } from './settleReply';
import type { Turn, TurnOutcome } from './turnTypes';

const MASCOT_REPORT = { complete: 'complete', stopped: 'stop', error: 'fail' } as const;

/** Settles the reply and tells whoever waits for it. Does nothing for a turn that was ended from outside. */
export function endTurn(set: SetChat, get: GetChat, turn: Turn, outcome: TurnOutcome): void {
  const { conversationId, stream, title } = turn;
  if (!isCurrentStream(get(), conversationId, stream)) return;
  stream.desktopZibboActivity[MASCOT_REPORT[outcome.status]]();
  if (outcome.status === 'error') title?.replyFailed();
  else title?.replyEnded();

  const reply = settleReply(set, get, conversationId, stream, outcome);
  if (outcome.status === 'error') notifyReplyFailed(() => showConversation(get, conversationId));
  if (outcome.status === 'complete' && reply) announceReply(set, get, turn, reply);
}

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

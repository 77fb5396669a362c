import type { Message } from '../foundation/records/message';
import type { ChatState } from './chatState';

/** Replaces the message with the same id. Returns the map unchanged if there is none. */
export function replaceMessage(
  { messagesMap }: Pick<ChatState, 'messagesMap'>,
  message: Message,
): Pick<ChatState, 'messagesMap'> {
  const messages = messagesMap[message.conversationId];
  // Searched from the end, because the newest messages change most often.
  const index = messages?.findLastIndex((it) => it.id === message.id) ?? -1;
  if (!messages || index < 0) return { messagesMap };
  return { messagesMap: { ...messagesMap, [message.conversationId]: messages.with(index, message) } };
}

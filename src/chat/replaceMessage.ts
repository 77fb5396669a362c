import type { Message } from '../foundation/records/message';
import type { ChatState } from './chatState';

/** The messages with one of them replaced; unchanged when it is gone. */
export function replaceMessage(
  { messagesMap }: Pick<ChatState, 'messagesMap'>,
  message: Message,
): Pick<ChatState, 'messagesMap'> {
  const messages = messagesMap[message.conversationId];
  // The newest messages change most.
  const index = messages?.findLastIndex((it) => it.id === message.id) ?? -1;
  if (!messages || index < 0) return { messagesMap };
  return { messagesMap: { ...messagesMap, [message.conversationId]: messages.with(index, message) } };
}

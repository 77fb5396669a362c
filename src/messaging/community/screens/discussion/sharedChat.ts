import { fieldsOf, textOrNull } from '../../../../../common/jsonObject';
import { questionText } from '../../../../chat/context/pastedBlocks';
import type { Message } from '../../../../foundation/records/message';

/** Messages from a chat with a model, attached to a discussion. */
export interface SharedChat {
  id: string;
  title: string;
  messages: { role: 'user' | 'assistant'; content: string }[];
}

/** Enough for an example. The limit keeps users from sharing whole chats. */
export const MOST_SHARED_MESSAGES = 20;

export function canBeShared(message: Message): boolean {
  const isWritten = message.status !== 'pending' && message.status !== 'streaming';
  return message.role !== 'system' && isWritten && textToShare(message) !== '';
}

/** Returns the text without the files and instructions that were sent to the model with it. */
export function textToShare({ role, content, pastedBlocks }: Message): string {
  return (role === 'user' ? questionText({ content, pastedBlocks }) : content).trim();
}

/** Returns the chat attached to a discussion, or null if this version can't show any of it. */
export function readSharedChat(value: unknown): SharedChat | null {
  const { id, title, messages } = fieldsOf(value);
  if (!Array.isArray(messages)) return null;
  const readable = messages.flatMap((message) => {
    const { role, content } = fieldsOf(message);
    return (role === 'user' || role === 'assistant') && typeof content === 'string' ? [{ role, content } as const] : [];
  });
  return readable.length > 0 ? { id: textOrNull(id) ?? '', title: textOrNull(title) ?? '', messages: readable } : null;
}

import { fieldsOf, textOrNull } from '../../../../../common/jsonObject';
import { questionText } from '../../../../chat/context/pastedBlocks';
import { createRandomId } from '../../../../foundation/ids';
import type { Message } from '../../../../foundation/records/message';

/** Messages from a chat with a model, attached to a discussion. */
export interface SharedChat {
  id: string;
  /** Empty if only some of the messages are shared, because it may quote one of the others. */
  title: string;
  messages: { role: 'user' | 'assistant'; content: string }[];
}

/** Enough for an example. The limit keeps users from sharing whole chats. */
export const MOST_SHARED_MESSAGES = 20;

/** Returns false for failed replies: the error of a provider may name the user's organization. */
export function canBeShared(message: Message): boolean {
  const isWritten = message.status === 'complete' || message.status === 'stopped';
  return message.role !== 'system' && isWritten && textToShare(message) !== '';
}

/** Returns the chosen messages in the order of the chat, or undefined if none of them can be shared. */
export function toSharedChat(
  title: string,
  messages: readonly Message[],
  chosen: readonly string[],
): SharedChat | undefined {
  const shareable = messages.filter(canBeShared);
  const shared = shareable.filter(({ id }) => chosen.includes(id));
  if (shared.length === 0) return undefined;
  return {
    id: createRandomId(),
    title: shared.length === shareable.length ? title : '',
    messages: shared.map((message) => ({ role: message.role as 'user' | 'assistant', content: textToShare(message) })),
  };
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

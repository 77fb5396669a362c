/*
 * Decides which messages of a conversation can be shared, and groups them into questions with
 * their answers. `pairMessages` doesn't filter, so pass it the shareable messages only.
 */
import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { ThinkingContentBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';

export function isShareableMessage(message: Message): boolean {
  const { role, status, content, contentBlocks } = message;
  const isSettled = status === 'complete' || status === 'stopped';
  // An answer without content still counts if it has thinking text or a committee block.
  const hasText = content.trim() !== '' || visibleThinkingBlocks(message).length > 0;
  return role !== 'system' && isSettled && (hasText || findCommitteeBlock(contentBlocks) !== undefined);
}

/**
 * Blocks that contain only whitespace are left out, so they don't make a message shareable either.
 */
export function visibleThinkingBlocks({ contentBlocks }: Message): ThinkingContentBlock[] {
  return (contentBlocks ?? []).filter((block) => block.type === 'thinking').filter(({ text }) => text.trim() !== '');
}

/** Groups each question with its answers. Answers before the first question form a group of their own. */
export function pairMessages(messages: readonly Message[]): Message[][] {
  const pairs: Message[][] = [];
  for (const message of messages) {
    // Undefined for the first message, which therefore starts a group whatever its role.
    const open = pairs.at(-1);
    if (open && message.role !== 'user') open.push(message);
    else pairs.push([message]);
  }
  return pairs;
}

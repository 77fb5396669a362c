import { userMessageDisplayText } from '../../chat/context/pastedBlocks';
import { markdownToPlainText } from '../../foundation/markdownPlainText';
import type { Message } from '../../foundation/records/message';
import { truncateWithEllipsis } from '../../foundation/textPreviews';

const OUTLINE_QUESTION_MAX_CHARS = 160;

export interface OutlineEntry {
  messageId: string;
  /** From 1. */
  ordinal: number;
  text: string;
}

/** The questions of a conversation that say something. */
export function buildConversationOutline(
  messages: readonly Pick<Message, 'id' | 'role' | 'content' | 'pastedBlocks'>[],
): OutlineEntry[] {
  return messages
    .filter(({ role }) => role === 'user')
    .map(({ id, content, pastedBlocks }) => ({
      messageId: id,
      text: truncateWithEllipsis(
        markdownToPlainText(userMessageDisplayText(content, pastedBlocks)),
        OUTLINE_QUESTION_MAX_CHARS,
      ),
    }))
    .filter(({ text }) => text !== '')
    .map((entry, index) => ({ ...entry, ordinal: index + 1 }));
}

import { utf8LengthUpTo } from '../../foundation/attachments/attachmentLimits';
import type { ReplyFocus } from '../../foundation/records/llmProvider';

export const REPLY_FOCUS_MAX_BYTES = 64 * 1024;
const REPLY_FOCUS_LABEL_MAX_CODE_POINTS = 160;
const REPLY_FOCUS_MODEL_ID_MAX_BYTES = 512;
const MESSAGE_ID = /^[\w:.-]{1,64}$/;

/** Cuts the fields to the limits of the cloud, and leaves out those that are missing or invalid. */
export function normalizeReplyFocus(focus: ReplyFocus): ReplyFocus {
  const messageId = focus.sourceMessageId?.trim() ?? '';
  const modelId = focus.sourceModelId?.trim() ?? '';
  const label = [...(focus.sourceLabel?.trim() ?? '')].slice(0, REPLY_FOCUS_LABEL_MAX_CODE_POINTS).join('');
  const isModelIdShort = utf8LengthUpTo(modelId, REPLY_FOCUS_MODEL_ID_MAX_BYTES + 1) <= REPLY_FOCUS_MODEL_ID_MAX_BYTES;
  return {
    quotedText: cutToBytes(focus.quotedText, REPLY_FOCUS_MAX_BYTES),
    ...(MESSAGE_ID.test(messageId) && { sourceMessageId: messageId }),
    ...(modelId && isModelIdShort && { sourceModelId: modelId }),
    ...(label && { sourceLabel: label }),
  };
}

function cutToBytes(text: string, maxBytes: number): string {
  const bytes = new TextEncoder().encode(text);
  if (bytes.length <= maxBytes) return text;
  let end = maxBytes;
  // Drops a character that would be cut in the middle: bytes of the form 10xxxxxx continue a character.
  while (((bytes[end] ?? 0) & 0xc0) === 0x80) end -= 1;
  return new TextDecoder().decode(bytes.subarray(0, end)).trimEnd();
}

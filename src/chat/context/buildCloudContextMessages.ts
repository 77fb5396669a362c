/*
 * Picks the earlier question-and-reply pairs that accompany a cloud turn. The walk goes backwards
 * from the newest message, converts both halves of a pair, and puts the pair at the front of the
 * result, so a question is never sent without its reply. It stops at the count limit or at the
 * first pair that breaks a byte limit.
 */
import { utf8LengthUpTo } from '../../foundation/attachments/attachmentLimits';
import type { CloudContextMessage } from '../../foundation/records/llmProvider';
import type { Message } from '../../foundation/records/message';
import { attachmentNames, hasUsableText, messageTextForModel } from './messageTextForModel';

const CLOUD_CONTEXT_MAX_MESSAGES = 50;
const CLOUD_CONTEXT_MAX_MESSAGE_BYTES = 256 * 1024;
const CLOUD_CONTEXT_MAX_TOTAL_BYTES = 1024 * 1024;
const CLOUD_CONTEXT_MAX_MODEL_ID_BYTES = 512;

/**
 * Returns the newest questions with their replies, oldest first, within the limits for one cloud turn. Skips a question
 * without a usable reply, but continues with those before it.
 */
export function buildCloudContextMessages(
  messages: readonly Message[],
  userMessageId: string,
  assistantMessageId: string,
): CloudContextMessage[] {
  const candidates = messages.filter(
    ({ id, role }) => role !== 'system' && id !== userMessageId && id !== assistantMessageId,
  );
  const context: CloudContextMessage[] = [];
  let totalBytes = 0;
  for (let index = candidates.length - 1; index > 0 && context.length < CLOUD_CONTEXT_MAX_MESSAGES; index--) {
    // The index moves by one even after a match. The next window then ends with a question, so the
    // role check skips it.
    const [asked, answered] = candidates.slice(index - 1, index + 1);
    if (asked?.role !== 'user' || answered?.role !== 'assistant') continue;
    const question = toContextMessage(asked, 'user');
    const reply = toContextMessage(answered, 'assistant');
    if (!question || !reply) continue;
    // Counting up to one byte past the limit is enough to tell a text that just fits from one that
    // doesn't.
    const bytes = [question, reply].map(({ content }) => utf8LengthUpTo(content, CLOUD_CONTEXT_MAX_MESSAGE_BYTES + 1));
    totalBytes += bytes.reduce((sum, size) => sum + size);
    // Stopping here, instead of skipping the large pair, keeps older pairs from being sent across
    // that gap.
    if (Math.max(...bytes) > CLOUD_CONTEXT_MAX_MESSAGE_BYTES || totalBytes > CLOUD_CONTEXT_MAX_TOTAL_BYTES) break;
    context.unshift(question, reply);
  }
  return context;
}

function toContextMessage(source: Message, role: CloudContextMessage['role']): CloudContextMessage | null {
  // A null text falls back to the attachment names, but an empty one drops the message, and its
  // pair with it.
  const content = hasUsableText(source) && (messageTextForModel(source) ?? attachmentNames(source));
  if (!content) return null;
  const { id, createdAt } = source;
  return { id, role, content, modelId: shortModelId(source.modelId), createdAt };
}

function shortModelId(modelId: string | null): string | null {
  const id = modelId?.trim();
  // A blank or overlong model id becomes null, and the message itself is still sent.
  return id && utf8LengthUpTo(id, CLOUD_CONTEXT_MAX_MODEL_ID_BYTES + 1) <= CLOUD_CONTEXT_MAX_MODEL_ID_BYTES ? id : null;
}

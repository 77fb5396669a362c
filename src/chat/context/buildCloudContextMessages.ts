import { utf8LengthUpTo } from '../../foundation/attachmentLimits';
import type { CloudContextMessage } from '../../foundation/records/llmProvider';
import type { Message } from '../../foundation/records/message';
import { hasUsableText, messageTextForModel } from './messageTextForModel';

const CLOUD_CONTEXT_MAX_MESSAGES = 50;
const CLOUD_CONTEXT_MAX_MESSAGE_BYTES = 256 * 1024;
const CLOUD_CONTEXT_MAX_TOTAL_BYTES = 1024 * 1024;
const CLOUD_CONTEXT_MAX_MODEL_ID_BYTES = 512;

/**
 * The newest questions with their answers, oldest first, as many as one cloud turn may carry. The first pair that is
 * incomplete, has attachments or is too large ends the walk back.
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
  for (let end = candidates.length; end >= 2 && context.length < CLOUD_CONTEXT_MAX_MESSAGES; end -= 2) {
    const [asked, answered] = candidates.slice(end - 2, end);
    // A question whose answer failed is as if it had not been asked; what came before it still counts.
    if (asked?.role === 'user' && answered?.role === 'assistant' && !hasUsableText(answered)) continue;
    const question = toContextMessage(asked, 'user');
    const reply = toContextMessage(answered, 'assistant');
    if (!question || !reply) break;
    totalBytes += question.bytes + reply.bytes;
    if (totalBytes > CLOUD_CONTEXT_MAX_TOTAL_BYTES) break;
    context.unshift(question.message, reply.message);
  }
  return context;
}

function toContextMessage(
  source: Message | undefined,
  role: CloudContextMessage['role'],
): { message: CloudContextMessage; bytes: number } | null {
  if (source?.role !== role || source.attachments.length > 0 || !hasUsableText(source)) return null;
  const content = messageTextForModel(source);
  if (!content) return null;
  const bytes = utf8LengthUpTo(content, CLOUD_CONTEXT_MAX_MESSAGE_BYTES + 1);
  if (bytes > CLOUD_CONTEXT_MAX_MESSAGE_BYTES) return null;
  const { id, createdAt } = source;
  return { message: { id, role, content, modelId: shortModelId(source.modelId), createdAt }, bytes };
}

function shortModelId(modelId: string | null): string | null {
  const id = modelId?.trim();
  return id && utf8LengthUpTo(id, CLOUD_CONTEXT_MAX_MODEL_ID_BYTES + 1) <= CLOUD_CONTEXT_MAX_MODEL_ID_BYTES ? id : null;
}

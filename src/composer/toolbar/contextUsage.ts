import { isSameModel } from '../../chat/models/modelSelection';
import { findCommitteeBlock } from '../../foundation/contentBlocks';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';

/**
 * How many tokens the next request begins with, as far as the latest reply tells it. Null without a count, and after a
 * reply of another model, which counts differently.
 */
export function contextTokens(messages: readonly Message[], model: ModelDescriptor): number | null {
  const reply = messages.findLast(({ role }) => role === 'assistant');
  if (!reply?.meta || findCommitteeBlock(reply.contentBlocks)) return null;
  if (reply.modelId && !isSameModel(reply.modelId, model)) return null;
  return reply.meta.promptTokens + reply.meta.completionTokens || null;
}

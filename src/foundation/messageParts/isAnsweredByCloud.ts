import { CLOUD_MODEL_PREFIX } from '../api/cloudModels';
import type { Message } from '../records/message';
import { findCommitteeBlock } from './contentBlocks';

/**
 * Whether the cloud writes this reply, and finishes and stores it also when nobody listens any more. What several models
 * answer is one message of ours, whoever they are.
 */
export function isAnsweredByCloud({ modelId, contentBlocks }: Pick<Message, 'modelId' | 'contentBlocks'>): boolean {
  return Boolean(modelId?.startsWith(CLOUD_MODEL_PREFIX)) && !findCommitteeBlock(contentBlocks);
}

import { CLOUD_MODEL_PREFIX } from '../api/cloudModels';
import type { Message } from '../records/message';
import { findCommitteeBlock } from './contentBlocks';

/**
 * Returns whether the cloud writes this reply, and finishes and stores it even if the app disconnects. It doesn't do
 * that for committee replies, which the app itself combines into one message.
 */
export function isAnsweredByCloud({ modelId, contentBlocks }: Pick<Message, 'modelId' | 'contentBlocks'>): boolean {
  return Boolean(modelId?.startsWith(CLOUD_MODEL_PREFIX)) && !findCommitteeBlock(contentBlocks);
}

import type { ContentBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';

/** The reply as it stands when its stream ended before its time: nothing in it runs any more. */
export function closeStreamedReply(message: Message, status: 'stopped' | 'error'): Message {
  return { ...message, status, contentBlocks: message.contentBlocks?.map(closeBlock) ?? null };
}

function closeBlock(block: ContentBlock): ContentBlock {
  if ((block.type === 'text' || block.type === 'thinking') && block.isStreaming)
    return { ...block, isStreaming: false };
  if (block.type === 'tool_use' && block.status === 'running') return { ...block, status: 'complete' };
  return block;
}

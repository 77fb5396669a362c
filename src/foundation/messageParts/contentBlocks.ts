import type { CommitteeBlock, CommitteeBlockResponse, ContentBlock } from '../records/contentBlock';

/** Returns the blocks of a reply that has ended, with none of them marked as streaming. */
export function finishStreamingBlocks(blocks: readonly ContentBlock[] | null | undefined): ContentBlock[] | null {
  if (!blocks?.length) return null;
  return blocks.map((block) =>
    'isStreaming' in block && block.isStreaming ? { ...block, isStreaming: false } : block,
  );
}

export function findCommitteeBlock(blocks: readonly ContentBlock[] | null | undefined): CommitteeBlock | undefined {
  return blocks?.find((block) => block.type === 'committee');
}

/** Returns the status to store for a committee answer. An answer that hasn't ended counts as stopped. */
export function finalCommitteeResponseStatus(status: string): CommitteeBlockResponse['status'] {
  return status === 'complete' || status === 'error' ? status : 'stopped';
}

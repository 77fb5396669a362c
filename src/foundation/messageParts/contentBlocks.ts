import type { CommitteeBlock, CommitteeBlockResponse, ContentBlock } from '../records/contentBlock';

/** The blocks of a reply that has ended: no text or thinking step still counts as streaming. */
export function finishStreamingBlocks(blocks: readonly ContentBlock[] | null | undefined): ContentBlock[] | null {
  if (!blocks?.length) return null;
  return blocks.map((block) =>
    'isStreaming' in block && block.isStreaming ? { ...block, isStreaming: false } : block,
  );
}

export function findCommitteeBlock(blocks: readonly ContentBlock[] | null | undefined): CommitteeBlock | undefined {
  return blocks?.find((block) => block.type === 'committee');
}

/** What a committee answer's status is stored as: whatever had not ended counts as stopped. */
export function finalCommitteeResponseStatus(status: string): CommitteeBlockResponse['status'] {
  return status === 'complete' || status === 'error' ? status : 'stopped';
}

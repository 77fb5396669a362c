import type { ThinkingContentBlock } from '../../foundation/records/contentBlock';
import { ThinkingBlock } from '../../render/blocks/ThinkingBlock';

/** What a model of the panel thought before it answered. */
export function CommitteeThinkingBlocks({ blocks }: { blocks: readonly ThinkingContentBlock[] | null }) {
  return blocks?.map((block) => block.type === 'thinking' && <ThinkingBlock key={block.blockId} block={block} />);
}

import type { ThinkingContentBlock } from '../../foundation/records/contentBlock';
import { ThinkingBlock } from '../../render/blocks/ThinkingBlock';

interface CommitteeThinkingBlocksProps {
  blocks: readonly ThinkingContentBlock[] | null;
  /** Whether the model was still thinking when the answer ended. */
  isCutOff: boolean;
}

/** A model's thoughts before its answer. */
export function CommitteeThinkingBlocks({ blocks, isCutOff }: CommitteeThinkingBlocksProps) {
  return blocks?.map(
    (block) =>
      block.type === 'thinking' && (
        <ThinkingBlock key={block.blockId} block={block} isCutOff={isCutOff && block === blocks.at(-1)} />
      ),
  );
}

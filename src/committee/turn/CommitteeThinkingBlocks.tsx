import type { ThinkingContentBlock } from '../../foundation/records/contentBlock';
import { ThinkingBlock } from '../../render/blocks/ThinkingBlock';

interface CommitteeThinkingBlocksProps {
  blocks: readonly ThinkingContentBlock[] | null;
  /** Whether the model was still thinking when it ended. */
  isCutOff: boolean;
}

/** What a model of the panel thought before it answered. */
export function CommitteeThinkingBlocks({ blocks, isCutOff }: CommitteeThinkingBlocksProps) {
  return blocks?.map(
    (block) =>
      block.type === 'thinking' && (
        <ThinkingBlock key={block.blockId} block={block} isCutOff={isCutOff && block === blocks.at(-1)} />
      ),
  );
}

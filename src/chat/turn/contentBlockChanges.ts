import type { ContentBlock, TextContentBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';

const SEED_BLOCK_ID = 'blk-text-seed';

/**
 * Returns a copy of the blocks, ready for adding the next one. Text that came before any block becomes the first one.
 */
export function blocksForAppend({ contentBlocks, content }: Message): ContentBlock[] {
  if (contentBlocks?.length) return [...contentBlocks];
  return content ? [{ type: 'text', blockId: SEED_BLOCK_ID, text: content, isStreaming: false }] : [];
}

export function appendText(blocks: ContentBlock[], text: string): ContentBlock[] {
  const last = blocks.at(-1);
  if (last?.type === 'text') return blocks.with(-1, { ...last, text: last.text + text });
  return [...blocks, newTextBlock(blocks, text)];
}

/** Changes the last block that passes `isWanted`. Returns the same list if there is none. */
export function changeLastBlock<Block extends ContentBlock>(
  blocks: ContentBlock[] | null,
  isWanted: (block: ContentBlock) => block is Block,
  change: (block: Block) => Block,
): ContentBlock[] | null {
  const index = blocks?.findLastIndex(isWanted) ?? -1;
  const block = blocks?.[index];
  return blocks && block && isWanted(block) ? blocks.with(index, change(block)) : blocks;
}

function newTextBlock(blocks: ContentBlock[], text: string): TextContentBlock {
  let time = Date.now();
  // Two blocks can begin within the same millisecond, but views need unique ids.
  while (blocks.some((block) => block.blockId === `blk-${time}`)) time += 1;
  return { type: 'text', blockId: `blk-${time}`, text, isStreaming: true };
}

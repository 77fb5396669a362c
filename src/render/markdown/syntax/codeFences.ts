import type { Block, FenceBlock } from './blocks';
import { prepareMarkdownSource } from './markdownSource';
import { readBlocks } from './readBlocks';

export interface FenceOccurrence {
  /** The index of the fence in its text, from 0. Its element has the same `data-fence-index`. */
  fenceIndex: number;
  infoString: string;
  lang: string;
  content: string;
  closed: boolean;
  startLine: number;
  /** The line after the closing fence, or after the last line if the fence is open. */
  endLine: number;
  /** The indentation by the lists around it, or null within a quote. */
  listIndent: number | null;
}

/** Returns the fences that the renderer shows, in the same order and with the same indexes. */
export function parseCodeFences(text: string): FenceOccurrence[] {
  if (!/```|~~~/.test(text)) return [];
  return readBlocks(prepareMarkdownSource(text))
    .blocks.flatMap(fencesWithin)
    .map((fence) => ({
      fenceIndex: fence.index,
      infoString: fence.infoString,
      lang: fence.infoString.split(/\s/)[0]?.toLowerCase() || 'text',
      content: fence.code,
      closed: fence.closed,
      startLine: fence.startLine,
      endLine: fence.endLine,
      listIndent: fence.listIndent,
    }));
}

function fencesWithin(block: Block): FenceBlock[] {
  if (block.type === 'fence') return [block];
  if (block.type === 'quote') return block.blocks.flatMap(fencesWithin);
  return block.type === 'list' ? block.items.flatMap((item) => item.blocks.flatMap(fencesWithin)) : [];
}

import type { Block, FenceBlock } from './blocks';
import { prepareMarkdownSource } from './markdownSource';
import { readBlocks } from './readBlocks';

export interface FenceOccurrence {
  /** The number of the fence in its text, from 0; also the `data-fence-index` of its element. */
  fenceIndex: number;
  infoString: string;
  lang: string;
  content: string;
  closed: boolean;
  startLine: number;
  /** The line after the closing one, or after the last one when the fence is open. */
  endLine: number;
  /** How far the lists around it indent it; null within a quote. */
  listIndent: number | null;
}

/** The fences that the renderer draws, in the same order and with the same numbers. */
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

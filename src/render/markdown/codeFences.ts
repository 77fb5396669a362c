import { closesFence, prepareMarkdownSource, readFenceOpening } from './markdownSource';

export interface FenceOccurrence {
  /** The number of the fence in its text, from 0; also the `data-fence-index` of its element. */
  fenceIndex: number;
  infoString: string;
  lang: string;
  content: string;
  closed: boolean;
  startLine: number;
  /** The line after the closing one, or the number of lines when the fence is open. */
  endLine: number;
}

/** Finds the fences that the renderer draws, in the same order and with the same numbers. */
export function parseCodeFences(text: string): FenceOccurrence[] {
  const lines = prepareMarkdownSource(text).split('\n');
  const fences: FenceOccurrence[] = [];
  for (let line = 0; line < lines.length; line += 1) {
    const opening = readFenceOpening(lines[line]?.trim() ?? '');
    if (!opening) continue;
    const startLine = line;
    line += 1;
    while (line < lines.length && !closesFence(lines[line]?.trim() ?? '', opening)) line += 1;
    const closed = line < lines.length;
    fences.push({
      fenceIndex: fences.length,
      infoString: opening.infoString,
      lang: opening.infoString.split(/\s/)[0]?.toLowerCase() || 'text',
      content: lines.slice(startLine + 1, line).join('\n'),
      closed,
      startLine,
      endLine: closed ? line + 1 : line,
    });
  }
  return fences;
}

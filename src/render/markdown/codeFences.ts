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

export function parseCodeFences(_text: string): FenceOccurrence[] {
  throw new Error('parseCodeFences is not built yet');
}

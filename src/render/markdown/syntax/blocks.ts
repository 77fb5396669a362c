/** A block of a Markdown text. Its text is as it was written, without the marks of the blocks around it. */
export type Block =
  | ParagraphBlock
  | HeadingBlock
  | { type: 'rule' }
  | FenceBlock
  | { type: 'code'; code: string }
  | { type: 'plain'; text: string }
  | FormulaBlock
  | TableBlock
  | QuoteBlock
  | ListBlock;

export interface ParagraphBlock {
  type: 'paragraph';
  /** Its lines, without their indentation. */
  text: string;
}

interface HeadingBlock {
  type: 'heading';
  level: number;
  text: string;
}

export interface FenceBlock {
  type: 'fence';
  /** Counts from 0, in the order of the text. */
  index: number;
  infoString: string;
  code: string;
  lineCount: number;
  closed: boolean;
  startLine: number;
  /** The line after the closing fence, or the number of lines if the fence is open. */
  endLine: number;
  /** The indentation by the lists around it, or null within a quote. */
  listIndent: number | null;
}

export interface FormulaBlock {
  type: 'formula';
  opener: string;
  source: string;
  /** Only a formula at the end of the text can be open. */
  closed: boolean;
}

export interface TableBlock {
  type: 'table';
  /** The first row is the header. */
  rows: string[];
  alignments: TableAlignment[];
}

export type TableAlignment = 'left' | 'center' | 'right';

export interface QuoteBlock {
  type: 'quote';
  blocks: Block[];
}

export interface ListBlock {
  type: 'list';
  /** "-", "+", "*", "." or ")". Another marker begins another list. Empty if the list has ended. */
  marker: string;
  /** The number of the first item, or null for a list with bullets. */
  start: number | null;
  /** Whether there are blank lines between or within its items. */
  loose: boolean;
  items: ListItem[];
}

export interface ListItem {
  /** The number that is shown, or null in a list with bullets. */
  number: number | null;
  writtenNumber: number | null;
  blocks: Block[];
}

/** The blocks of a Markdown text. Texts in them are as they were written, without the marks of what is around them. */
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
  /** From 0, in the order of the text. */
  index: number;
  infoString: string;
  code: string;
  lineCount: number;
  closed: boolean;
  startLine: number;
  /** The line after the closing one, or the number of lines when the fence is open. */
  endLine: number;
  /** How far the lists around it indent it; null within a quote. */
  listIndent: number | null;
}

export interface FormulaBlock {
  type: 'formula';
  opener: string;
  source: string;
  /** Only at the end of the text may a formula lack its end. */
  closed: boolean;
}

export interface TableBlock {
  type: 'table';
  /** The first is the header. */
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
  /** "-", "+", "*", "." or ")": another one begins another list. Empty when the list has ended. */
  marker: string;
  /** The number of the first item; null for a list with bullets. */
  start: number | null;
  /** Blank lines stand between its items or within them. */
  loose: boolean;
  items: ListItem[];
}

export interface ListItem {
  blocks: Block[];
}

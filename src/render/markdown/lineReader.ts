// Bounds the number of elements on the page; no reply that a model writes comes near it.
const MOST_LINES = 50_000;

export interface Line {
  text: string;
  trimmed: string;
  /** Where the next line begins. */
  next: number;
  /** The last line of the text: while the text grows, it may become another one. */
  isLast: boolean;
}

export interface LineReader {
  readonly source: string;
  /** Where the next line begins. */
  offset: number;
  /** How many lines were taken, or skipped as one piece. */
  steps: number;
  /** True once a decision depended on the last line. */
  sawLastLine: boolean;
  isAtEnd(): boolean;
  /** True once so much was read that the rest is better shown as it is. */
  isExhausted(): boolean;
  /** The next line, which ends where a formula of its own begins. */
  peek(): Line;
  take(): Line;
  /** The next line as it stands, for the inside of fences. */
  takeWhole(): Line;
  /** Goes on behind a piece that was read by its own rules. */
  skipTo(offset: number): void;
  isRestBlank(): boolean;
}

export function createLineReader(source: string, offset: number): LineReader {
  let lineEnd = -1;
  let peeked: { offset: number; line: Line } | null = null;

  function readWhole(from: number): Line {
    // Pieces of one long line share its end, which is searched once.
    if (lineEnd < from) {
      const newline = source.indexOf('\n', from);
      lineEnd = newline < 0 ? source.length : newline;
    }
    const isLast = lineEnd === source.length;
    if (isLast) reader.sawLastLine = true;
    const text = source.slice(from, lineEnd);
    return { text, trimmed: text.trim(), next: lineEnd + 1, isLast };
  }

  const reader: LineReader = {
    source,
    offset,
    steps: 0,
    sawLastLine: false,
    isAtEnd: () => reader.offset > source.length,
    isExhausted: () => reader.steps >= MOST_LINES,
    peek() {
      if (peeked?.offset !== reader.offset) {
        peeked = { offset: reader.offset, line: endBeforeFormula(readWhole(reader.offset), reader.offset) };
      }
      return peeked.line;
    },
    take() {
      const line = reader.peek();
      reader.offset = line.next;
      reader.steps += 1;
      return line;
    },
    takeWhole() {
      const line = readWhole(reader.offset);
      reader.offset = line.next;
      reader.steps += 1;
      return line;
    },
    skipTo(target) {
      reader.offset = source[target] === '\n' ? target + 1 : target;
      reader.steps += 1;
      if (target >= source.length) reader.sawLastLine = true;
    },
    isRestBlank() {
      const isBlank = source.slice(reader.offset).trim() === '';
      if (isBlank) reader.sawLastLine = true;
      return isBlank;
    },
  };
  return reader;
}

/** A display formula in the middle of a line begins a line of its own, unless it stands in inline code. */
function endBeforeFormula(line: Line, offset: number): Line {
  if (!line.text.includes('\\[')) return line;
  for (const match of line.text.matchAll(/`[^`]+`|\\\\|\\\[/g)) {
    const before = line.text.slice(0, match.index);
    if (match[0] === '\\[' && before.trim() !== '') {
      return { text: before, trimmed: before.trim(), next: offset + match.index, isLast: false };
    }
  }
  return line;
}

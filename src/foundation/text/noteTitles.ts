import type { SyntaxNode } from '@lezer/common';
import { GFM, parser } from '@lezer/markdown';

const noteParser = parser.configure(GFM);

const BLOCKS_WITHOUT_PROSE = new Set(['CodeBlock', 'FencedCode', 'CommentBlock', 'HTMLBlock']);

/** Line indexes start at 0. An underlined heading ends one line after it begins. */
interface NoteTitleLine {
  line: string;
  lineIndex: number;
  endLineIndex: number;
}

/** Returns the line that names a note: its first level-1 heading with text, else its first line of prose. */
export function extractNoteTitleLine(markdown: string): NoteTitleLine | null {
  let fallback: NoteTitleLine | null = null;
  for (const { name, firstLine, lines } of topLevelBlocks(markdown)) {
    if (name === 'ATXHeading1' || name === 'SetextHeading1') {
      const line = lines[0] ?? '';
      if (hasVisibleText(line)) return { line, lineIndex: firstLine, endLineIndex: firstLine + lines.length - 1 };
    } else if (!fallback && !BLOCKS_WITHOUT_PROSE.has(name)) {
      const index = lines.findIndex(hasVisibleText);
      const line = lines[index];
      if (line !== undefined) fallback = { line, lineIndex: firstLine + index, endLineIndex: firstLine + index };
    }
  }
  return fallback;
}

/** Returns the first line that is visible as text, headings included, or an empty string. */
export function extractNoteFirstTextLine(markdown: string): string {
  // Reads the beginning first: it usually contains the line, and a long note takes a while to parse.
  const end = markdown.indexOf('\n', 2_000);
  return (end > 0 && findFirstTextLine(markdown.slice(0, end))) || findFirstTextLine(markdown);
}

function findFirstTextLine(markdown: string): string {
  for (const { name, lines } of topLevelBlocks(markdown)) {
    const line = BLOCKS_WITHOUT_PROSE.has(name) ? undefined : lines.find(hasVisibleText);
    if (line !== undefined) return line;
  }
  return '';
}

export function hasVisibleText(line: string): boolean {
  return stripMarkdownInline(line) !== '';
}

/** Returns one line without its Markdown marks. */
export function stripMarkdownInline(line: string): string {
  return line
    .replace(/^ {0,3}#{1,6}(?:[ \t]+|$)/, '')
    .replace(/(?<![ \t])[ \t]+#+[ \t]*$/, '')
    .replace(/^[-*+][ \t]+/, '')
    .replace(/^>[ \t]?/, '')
    .replace(/<!--.*?(-->|$)/g, (comment, end: string) => (end ? '' : comment))
    .replace(/!\[([^[\]]*)\]\([^)]*(\)|$)/g, labelOf)
    .replace(/\[([^[\]]*)\]\([^)]*(\)|$)/g, labelOf)
    .replace(/[*_~`]/g, '')
    .trim();
}

/** Keeps unclosed links. The patterns also match those, so that a long line isn't searched again for each of them. */
function labelOf(markup: string, label: string, end: string): string {
  return end ? label : markup;
}

interface NoteBlock {
  name: string;
  firstLine: number;
  /** Trimmed. */
  lines: string[];
}

function* topLevelBlocks(markdown: string): Generator<NoteBlock> {
  const lines = markdown.split('\n');
  let lineIndex = 0;
  let lineEnd = lines[0]?.length ?? 0;

  // Blocks come in document order, so the position only moves forward.
  function lineAt(offset: number): number {
    while (offset > lineEnd && lineIndex < lines.length - 1) {
      lineIndex += 1;
      lineEnd += 1 + (lines[lineIndex]?.length ?? 0);
    }
    return lineIndex;
  }

  let node: SyntaxNode | null = noteParser.parse(markdown).topNode.firstChild;
  for (; node; node = node.nextSibling) {
    const firstLine = lineAt(node.from);
    const lastLine = lineAt(node.to);
    yield {
      name: node.name,
      firstLine,
      lines: lines.slice(firstLine, lastLine + 1).map((line) => line.trim()),
    };
  }
}

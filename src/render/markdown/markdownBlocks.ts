/*
 * Turns the next lines of a reader into the HTML of one block. The line is peeked at, and the
 * first rule that fits takes it along with the lines that belong to it; without a rule it begins a
 * paragraph. A paragraph asks the same rules about its further lines, so whatever can begin a
 * block also ends a paragraph. Lists and quotes are flat: the text behind their marker is rendered
 * as inline text, not as blocks.
 */
import { parseArtifactFenceInfo } from './artifactFences';
import type { Line, LineReader } from './lineReader';
import type { MarkdownSettings } from './markdownOptions';
import { closesFence, readFenceOpening } from './markdownSource';
import { renderMath } from './mathTypesetter';
import { renderArtifactCard } from './renderArtifactCard';
import { renderCodeBlock } from './renderCodeBlock';
import { renderTextOfLine } from './renderInlineMarkdown';
import { renderTable } from './renderTable';

/**
 * Blocks of one text need the same context, because rendering moves both the reader and the fence
 * number on.
 */
export interface BlockContext {
  reader: LineReader;
  settings: MarkdownSettings;
  /** The number of the next fence. */
  fenceIndex: number;
}

interface BlockRule {
  /**
   * Also asked about lines inside a paragraph, so it judges the line without taking anything.
   */
  starts(line: Line, settings: MarkdownSettings): boolean;
  /** Takes the lines of the block and gives its HTML, which is one element or nothing. */
  render(context: BlockContext): string;
}

/**
 * Whitespace or the end must follow the bracket, so `- [x](url)` remains a bullet item with a
 * link.
 */
const TASK_ITEM = /^[-*]\s+\[([ xX])\](?:\s+|$)/;
const BULLET_ITEM = /^[-*+]\s+/;
// More digits are no number of a list, and browsers could not show them.
const NUMBERED_ITEM = /^(\d{1,9})\.\s+/;
const QUOTE_MARK = /^>\s?/;
/**
 * Needs a space and some text: `#tag` and a lone `##` are paragraphs.
 */
const HEADING = /^(#{1,6})\s+(.+)$/;
const RULE = /^[-*_]{3,}$/;

/** The first rule that fits a line decides. */
const BLOCK_RULES: readonly BlockRule[] = [
  { starts: ({ trimmed }) => readFenceOpening(trimmed) !== null, render: renderFence },
  { starts: ({ trimmed }) => trimmed.startsWith('$$') || trimmed.startsWith('\\['), render: renderDisplayMath },
  {
    // The end of a formula that never began.
    starts: ({ trimmed }) => trimmed === '\\]',
    render: ({ reader }) => {
      // Taken although it shows nothing, or the reader would stay at this line.
      reader.take();
      return '';
    },
  },
  { starts: isTableLine, render: renderTableOrLine },
  {
    starts: ({ trimmed }) => trimmed.startsWith('>'),
    render: ({ reader, settings }) => {
      const lines = takeRun(reader, QUOTE_MARK).map((line) => renderLine(line, settings, QUOTE_MARK));
      return `<blockquote><p>${lines.join('<br>')}</p></blockquote>`;
    },
  },
  {
    starts: ({ trimmed }) => HEADING.test(trimmed),
    render: ({ reader, settings }) => {
      const line = reader.take();
      const level = HEADING.exec(line.trimmed)?.[1]?.length;
      return `<h${level}>${renderLine(line, settings, /^#+\s+/)}</h${level}>`;
    },
  },
  {
    starts: ({ trimmed }) => RULE.test(trimmed),
    render: ({ reader }) => {
      reader.take();
      return '<hr>';
    },
  },
  {
    // Stands before the bullet rule, whose pattern fits these lines too.
    starts: ({ trimmed }) => TASK_ITEM.test(trimmed),
    render: ({ reader, settings }) => {
      const items = takeRun(reader, TASK_ITEM).map((line) => {
        const checked = TASK_ITEM.exec(line.trimmed)?.[1] === ' ' ? '' : ' checked';
        return `<li class="task-item"><input type="checkbox" disabled${checked}><span>${renderLine(line, settings, TASK_ITEM)}</span></li>`;
      });
      return `<ul class="task-list">${items.join('')}</ul>`;
    },
  },
  {
    // A run that began with a plain bullet keeps later task lines, and shows their `[ ]` as text.
    starts: ({ trimmed }) => BULLET_ITEM.test(trimmed),
    render: ({ reader, settings }) => `<ul>${renderItems(reader, settings, BULLET_ITEM)}</ul>`,
  },
  {
    starts: ({ trimmed }) => NUMBERED_ITEM.test(trimmed),
    render: ({ reader, settings }) => {
      // Only the first number counts; the browser numbers the rest. A blank line ends the list, so
      // in `1. a`, blank, `2. b` the second list needs `start="2"` to go on.
      const first = Number(NUMBERED_ITEM.exec(reader.peek().trimmed)?.[1]);
      return `<ol${first === 1 ? '' : ` start="${first}"`}>${renderItems(reader, settings, NUMBERED_ITEM)}</ol>`;
    },
  },
];

/** Renders the block that begins at the reader's next line, which is not blank. */
export function renderBlock(context: BlockContext): string {
  // The reader must not be exhausted either: `takeRun` would then take nothing, and a list would
  // come out empty without moving the reader.
  const { reader, settings } = context;
  const line = reader.peek();
  const rule = BLOCK_RULES.find((candidate) => candidate.starts(line, settings));
  return rule ? rule.render(context) : renderParagraph(reader, settings);
}

function renderParagraph(reader: LineReader, settings: MarkdownSettings): string {
  const lines = [reader.take()];
  while (goesOn(reader)) {
    // For `so \[x\] holds` this line ends after `so`, the formula then ends the paragraph, and
    // `holds` begins a new one.
    const line = reader.peek();
    if (line.trimmed === '' || BLOCK_RULES.some((rule) => rule.starts(line, settings))) break;
    lines.push(reader.take());
  }
  return `<p>${lines.map((line) => renderLine(line, settings)).join(' ')}</p>`;
}

function goesOn(reader: LineReader): boolean {
  return !reader.isAtEnd() && !reader.isExhausted();
}

/**
 * Compares trimmed lines, so indented items join the same list. The first line that doesn't fit
 * stays in the reader.
 */
function takeRun(reader: LineReader, start: RegExp): Line[] {
  const lines: Line[] = [];
  while (goesOn(reader) && start.test(reader.peek().trimmed)) lines.push(reader.take());
  return lines;
}

function renderItems(reader: LineReader, settings: MarkdownSettings, marker: RegExp): string {
  return takeRun(reader, marker)
    .map((line) => `<li>${renderLine(line, settings, marker)}</li>`)
    .join('');
}

function renderLine(line: Line, settings: MarkdownSettings, marker?: RegExp): string {
  // The marker patterns are anchored at the start and would miss an indented line, hence the
  // trimmed text.
  return renderTextOfLine(marker ? line.trimmed.replace(marker, '') : line.text, line, settings);
}

function renderFence(context: BlockContext): string {
  const { reader, settings } = context;
  // Counted before the kind is known, so artifact cards and code blocks share one numbering.
  const fenceIndex = context.fenceIndex++;
  // Taken whole, because `peek` would end the line at a `\[` in it.
  const opening = readFenceOpening(reader.takeWhole().trimmed) ?? { marker: '```', infoString: '' };
  const start = reader.offset;
  // Holds if no closing line comes: the code then reaches to the end of the text.
  let end = reader.source.length;
  let lineCount = 0;
  let isOpen = true;
  // Doesn't ask `isExhausted`, so a long fence isn't split at the line limit.
  while (isOpen && !reader.isAtEnd()) {
    const lineStart = reader.offset;
    if (closesFence(reader.takeWhole().trimmed, opening)) {
      isOpen = false;
      // Leaves out the line break before the closing line. In an empty fence this lies before
      // `start`, and `slice` gives an empty string.
      end = lineStart - 1;
    } else {
      lineCount += 1;
    }
  }
  const code = reader.source.slice(start, end);

  const artifact = parseArtifactFenceInfo(opening.infoString);
  if (artifact && settings.artifactCards) {
    return renderArtifactCard(artifact, {
      fenceIndex,
      lineCount,
      generating: isOpen && settings.artifactStreaming,
      labels: settings.artifactLabels,
      lineCountTemplate: settings.codeLabels.lineCountTemplate,
    });
  }
  // An artifact without a card is shown as code in its own language. Otherwise the first word
  // counts: `ts demo` gives `ts`, and an empty info string gives `text`.
  const language = artifact?.lang ?? (opening.infoString.split(/\s/)[0] || 'text');
  return renderCodeBlock({ code, language, lineCount, fenceIndex }, settings);
}

/** The formula ends at the first closing mark, wherever it stands; what follows it goes on as a line of its own. */
function renderDisplayMath({ reader }: BlockContext): string {
  const { source } = reader;
  const [opener, closer] = reader.peek().trimmed.startsWith('$$') ? ['$$', '$$'] : ['\\[', '\\]'];
  // Searched from the offset, because the line may be indented before the opener.
  const start = source.indexOf(opener, reader.offset) + opener.length;
  // The search crosses line breaks and blank lines; without a closer, the formula takes the rest
  // of the text.
  const end = source.indexOf(closer, start);
  const formula = source.slice(start, end < 0 ? source.length : end);
  reader.skipTo(end < 0 ? source.length : end + closer.length);
  return `<div class="math-block">${renderMath(formula.trim(), true)}</div>`;
}

function isTableLine({ trimmed, isLast }: Line, settings: MarkdownSettings): boolean {
  if (!trimmed.startsWith('|')) return false;
  // While the text grows, a last line such as `| a` already counts as a row, before its closing
  // pipe arrives.
  return trimmed.endsWith('|') || (settings.deferTrailingBareLinks && isLast && /^\|\s/.test(trimmed));
}

function renderTableOrLine({ reader, settings }: BlockContext): string {
  const lines = [reader.take()];
  while (goesOn(reader) && isTableLine(reader.peek(), settings)) lines.push(reader.take());
  // A table needs at least two lines; a single one is shown as a paragraph with its pipes.
  const [line] = lines;
  if (!line || lines.length > 1) return renderTable(lines, settings);
  // While the text grows, a line between pipes at its end is most likely the header of a table to come.
  if (settings.deferTrailingBareLinks && reader.isRestBlank()) return '';
  return `<p>${renderLine(line, settings)}</p>`;
}

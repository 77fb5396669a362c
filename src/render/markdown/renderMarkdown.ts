import { escapeHtml } from './escapeHtml';
import { createLineReader } from './lineReader';
import { renderBlock } from './markdownBlocks';
import { completeMarkdownOptions, type MarkdownRenderOptions, type MarkdownSettings } from './markdownOptions';
import { prepareMarkdownSource } from './markdownSource';

/** The HTML of a Markdown text. Whatever the text holds, it can only become what these rules create. */
export function renderMarkdown(text: string, options: MarkdownRenderOptions = {}): string {
  return renderMarkdownDocument(text, completeMarkdownOptions(options)).blocks.join('\n');
}

export interface MarkdownDocument {
  source: string;
  settings: MarkdownSettings;
  /** The HTML of each block: one element. */
  blocks: readonly string[];
  /** Where rendering goes on when the text has grown: the blocks before it can no longer change. */
  resume: ResumePoint;
}

interface ResumePoint {
  offset: number;
  blockCount: number;
  fenceIndex: number;
  steps: number;
}

/** Keeps what an earlier, shorter version of the text already settled. The result does not depend on it. */
export function renderMarkdownDocument(
  text: string,
  settings: MarkdownSettings,
  previous?: MarkdownDocument | null,
): MarkdownDocument {
  const source = prepareMarkdownSource(text, settings.unwrapOuterMarkdownFence);
  const start: ResumePoint = { offset: 0, blockCount: 0, fenceIndex: settings.fenceIndexBase, steps: 0 };
  try {
    if (previous?.settings === settings && source.startsWith(previous.source)) {
      return renderFrom(previous.resume, previous.blocks, source, settings);
    }
    return renderFrom(start, [], source, settings);
  } catch (error) {
    console.error('[MarkdownRenderer] Parse error:', error);
    return { source, settings, blocks: [`<p>${escapeHtml(text)}</p>`], resume: start };
  }
}

function renderFrom(
  start: ResumePoint,
  settledBlocks: readonly string[],
  source: string,
  settings: MarkdownSettings,
): MarkdownDocument {
  const reader = createLineReader(source, start.offset);
  reader.steps = start.steps;
  const context = { reader, settings, fenceIndex: start.fenceIndex };
  const blocks = settledBlocks.slice(0, start.blockCount);
  let resume = start;
  while (!reader.isAtEnd()) {
    if (!reader.sawLastLine) {
      resume = {
        offset: reader.offset,
        blockCount: blocks.length,
        fenceIndex: context.fenceIndex,
        steps: reader.steps,
      };
    }
    if (reader.peek().trimmed === '') {
      reader.take();
    } else if (reader.isExhausted()) {
      blocks.push(`<p class="md-plain-rest">${escapeHtml(source.slice(reader.offset))}</p>`);
      break;
    } else {
      const blockStart = reader.offset;
      const html = renderBlock(context);
      if (html) blocks.push(withDirection(html, source.slice(blockStart, reader.offset)));
    }
  }
  return { source, settings, blocks, resume };
}

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

// Not the "x" in the box of a task.
const FIRST_LETTER = /(?<!\[)\p{L}/u;

/** A block whose first letter belongs to a script that runs from right to left runs that way; code never does. */
function withDirection(html: string, text: string): string {
  if (!RIGHT_TO_LEFT.test(text) || !RIGHT_TO_LEFT.test(FIRST_LETTER.exec(text)?.[0] ?? '')) return html;
  return html.replace(/^<(?:p|h\d|ul|ol|blockquote|div class="md-table-scroll")/, '$& dir="rtl"');
}

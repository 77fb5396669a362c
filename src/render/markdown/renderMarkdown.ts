import { divideIntoSections } from './divideIntoSections';
import { escapeHtml } from './escapeHtml';
import { completeMarkdownOptions, type MarkdownRenderOptions, type MarkdownSettings } from './markdownOptions';
import { renderMath } from './mathTypesetter';
import { renderBlock } from './renderBlock';
import type { LinkDefinition } from './syntax/linkDefinitions';
import { prepareMarkdownSource } from './syntax/markdownSource';
import { type ReadingPoint, readBlocks } from './syntax/readBlocks';
import { withoutUnfinishedLine } from './syntax/unfinishedLine';

/** The HTML of a Markdown text. Whatever the text holds, it can only become what these rules create. */
export function renderMarkdown(text: string, options: MarkdownRenderOptions = {}): string {
  return renderMarkdownDocument(text, completeMarkdownOptions(options)).blocks.join('\n');
}

export interface MarkdownDocument {
  source: string;
  settings: MarkdownSettings;
  /** The HTML of each block: one element. */
  blocks: readonly string[];
  /** The HTML of what stands on the page. Only in a very long text, these are others than the blocks. */
  elements: readonly string[];
  /** Addresses that links in the text refer to. */
  definitions: readonly LinkDefinition[];
  /** Where rendering goes on when the text has grown: the blocks before it can no longer change. */
  resume: ReadingPoint | undefined;
  /** The text ends within a code block. */
  isInCode: boolean;
}

/**
 * Incremental parsing: keeps what an earlier, shorter version of the text already settled. The result does not depend
 * on it.
 */
export function renderMarkdownDocument(
  text: string,
  settings: MarkdownSettings,
  previous?: MarkdownDocument | null,
): MarkdownDocument {
  const prepared = prepareMarkdownSource(text, settings.unwrapOuterMarkdownFence);
  const source = hasOpenEnd(settings) ? withoutUnfinishedLine(prepared, settings.deferTrailingBareLinks) : prepared;
  try {
    if (previous && areSettledAlike(previous.settings, settings) && source.startsWith(previous.source)) {
      const document = renderFrom(previous, source, settings);
      // A link in what is settled may refer to an address that only came now.
      if (areSame(document.definitions, previous.definitions)) return document;
    }
    return renderFrom(null, source, settings);
  } catch (error) {
    console.error('[MarkdownRenderer] Parse error:', error);
    const blocks = [`<p>${escapeHtml(text)}</p>`];
    return {
      source,
      settings,
      blocks,
      elements: blocks,
      definitions: [],
      resume: undefined,
      isInCode: false,
    };
  }
}

function renderFrom(previous: MarkdownDocument | null, source: string, settings: MarkdownSettings): MarkdownDocument {
  const reading = readBlocks(source, {
    resume: previous?.resume,
    definitions: previous?.definitions,
    isGrowing: hasOpenEnd(settings),
  });
  const { definitions, resume } = reading;
  const context = {
    settings,
    renderMath,
    fenceIndexBase: settings.fenceIndexBase,
    growing: hasOpenEnd(settings) ? reading.growing : null,
    // The first definition of a label counts.
    definitions: new Map(definitions.toReversed().map((definition) => [definition.label, definition])),
  };
  const settledCount = previous?.resume?.blockCount ?? 0;
  const blocks = previous?.blocks.slice(0, settledCount) ?? [];
  for (const block of reading.blocks) {
    const html = renderBlock(block, context);
    if (html) blocks.push(withDirection(html));
  }
  const elements = divideIntoSections(blocks, previous?.elements ?? [], settledCount);
  const isInCode = reading.growing?.type === 'fence' && !reading.growing.closed;
  return { source, settings, blocks, elements, definitions, resume, isInCode };
}

/** These say only how the end of a text looks while it is open. */
const END_SETTINGS: ReadonlySet<string> = new Set(['deferTrailingBareLinks', 'isCutOff', 'artifactStreaming']);

/** When a reply has ended, its settled blocks need no second reading. */
function areSettledAlike(settings: MarkdownSettings, others: MarkdownSettings): boolean {
  const names = Object.keys(settings) as (keyof MarkdownSettings)[];
  return names.every((name) => END_SETTINGS.has(name) || settings[name] === others[name]);
}

function hasOpenEnd({ deferTrailingBareLinks, isCutOff }: MarkdownSettings): boolean {
  return deferTrailingBareLinks || isCutOff;
}

function areSame(definitions: readonly LinkDefinition[], others: readonly LinkDefinition[]): boolean {
  return (
    definitions.length === others.length &&
    definitions.every(({ label, address }, i) => label === others[i]?.label && address === others[i]?.address)
  );
}

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

const FIRST_LETTER = /^(?:<[^>]*>|&[a-z\d#]+;|[^<&\p{L}])*(\p{L})/iu;

/** A block whose first letter belongs to a script that runs from right to left runs that way; code never does. */
function withDirection(html: string): string {
  if (!RIGHT_TO_LEFT.test(html) || !RIGHT_TO_LEFT.test(FIRST_LETTER.exec(html)?.[1] ?? '')) return html;
  return html.replace(/^<(?:p|h\d|ul|ol|blockquote|div class="md-table-scroll")/, '$& dir="rtl"');
}

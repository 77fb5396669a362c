/*
 * Turns parsed blocks into HTML, one element per block, and calls itself for the blocks within
 * quotes and list items. One context accompanies the whole tree, and its `growing` block is
 * recognized by identity, so blocks must be passed on and not copied. Code doesn't enter the
 * returned HTML: it goes to `addCode`, and the places left for it are later filled by position.
 * Each block therefore has to be rendered exactly once and in document order.
 */
import { renderCodeBlock } from './code/renderCodeBlock';
import { isolateWords } from './direction';
import { escapeHtml } from './escapeHtml';
import { renderGrowingMath } from './mathTypesetter';
import { renderArtifactCard } from './renderArtifactCard';
import { type InlineContext, renderInlineMarkdown } from './renderInlineMarkdown';
import { renderText } from './renderText';
import { parseArtifactFenceInfo } from './syntax/artifactFences';
import type { Block, FenceBlock, FormulaBlock, ListBlock, ListItem, ParagraphBlock, TableBlock } from './syntax/blocks';
import { beginsFormula } from './syntax/formulas';
import { splitTableRow } from './syntax/tables';

interface BlockContext extends InlineContext {
  fenceIndexBase: number;
  /** The block whose end is still missing. */
  growing: Block | null;
  /** Called with each code block, whose HTML has a place for the code. */
  addCode: (code: string, language: string) => void;
  /** The direction of the outermost block. */
  isRightToLeft: boolean;
}

/**
 * The space or end after the box is required: `[x] done` is a task, but `[x](page)` remains a
 * link.
 */
const TASK_BOX = /^\[([ xX])\](?:\s+|$)/;
/** Matches a last line that may still become the header of a table or a link definition. */
const UNFINISHED_LINE = /(?:^|\n)(?:\|[^\n]*|\[[^\]\n]{0,80}(?:\](?::[^\n]*)?)?)$/;

/** Returns the HTML of a block: one element, or an empty string while it isn't certain what the block will be. */
export function renderBlock(block: Block, context: BlockContext): string {
  switch (block.type) {
    case 'paragraph': {
      // May be empty while the whole text is held back. The empty string is then passed on, so
      // that no empty paragraph takes up space.
      const html = renderParagraph(block, block.text, context);
      return html && `<p>${html}</p>`;
    }
    case 'heading':
      return `<h${block.level}>${renderInlineMarkdown(block.text, context, block === context.growing)}</h${block.level}>`;
    case 'rule':
      return '<hr>';
    case 'fence':
      return renderFence(block, context);
    case 'code': {
      // Counts line ends plus one, so `a\nb` has 2 lines. Indented code isn't a fence and has no
      // index.
      const lineCount = block.code.split('\n').length;
      context.addCode(block.code, 'text');
      return renderCodeBlock({ language: 'text', lineCount, fenceIndex: null }, context.settings);
    }
    case 'plain':
      return `<p class="md-plain-rest">${renderText(block.text)}</p>`;
    case 'formula':
      return renderFormula(block, context);
    case 'table':
      return renderTable(block, context);
    case 'quote':
      return `<blockquote>${block.blocks.map((inner) => renderBlock(inner, context)).join('')}</blockquote>`;
    case 'list':
      return renderList(block, context);
    // Makes the compiler report a block type that has no case here.
    default:
      return block satisfies never;
  }
}

function renderParagraph(block: ParagraphBlock, text: string, context: BlockContext): string {
  const isGrowing = block === context.growing;
  // While `Total\n| a` grows, only `Total` is shown, because the second line may turn out to be a
  // table header. A finished text keeps the line.
  const certain = isGrowing && context.settings.deferTrailingBareLinks ? text.replace(UNFINISHED_LINE, '') : text;
  return isolateWords(renderInlineMarkdown(certain, context, isGrowing), certain, context.isRightToLeft);
}

function renderList({ items, start, loose }: ListBlock, context: BlockContext): string {
  // Follows the number that the browser would give the next item, so that only deviations need a
  // `value`. For 3, 4, 7 the list starts at 3, only the last item gets `value="7"`, and 8 is
  // expected next. In a bullet list both sides are null and no value is written.
  let next = start;
  const html = items.map((item) => {
    const value = item.number === next ? '' : ` value="${item.number}"`;
    next = item.number === null ? null : item.number + 1;
    return renderItem(item, value, loose, context);
  });
  const tag = start === null ? 'ul' : 'ol';
  // Looks at the rendered items, so this depends on `renderItem` beginning a task with exactly
  // `TASK_ITEM`. One item without a box makes it an ordinary list.
  const isTaskList = start === null && html.every((item) => item.startsWith(TASK_ITEM));
  // Numbers up to 99 need nothing special. A list that reaches 100 gets the class and
  // `--digits:3`. Bullets count as 0.
  const digits = String(Math.max(...items.map(({ number }) => number ?? 0))).length;
  const longNumbers = digits > 2 ? ` class="md-long-numbers" style="--digits:${digits}"` : '';
  const look = isTaskList ? ' class="task-list"' : longNumbers;
  const startNumber = start === null || start === 1 ? '' : ` start="${start}"`;
  return `<${tag}${look}${startNumber}>${html.join('')}</${tag}>`;
}

/**
 * Has no closing bracket, because `renderItem` appends the `value` attribute and then closes the
 * tag.
 */
const TASK_ITEM = '<li class="task-item"';

function renderItem({ blocks }: ListItem, value: string, isLoose: boolean, context: BlockContext): string {
  const [first] = blocks;
  const box = first?.type === 'paragraph' ? TASK_BOX.exec(first.text) : null;
  const html = blocks.map((block) => {
    if (block.type !== 'paragraph') return renderBlock(block, context);
    if (box && block === first) {
      // The text without its box is passed separately from the block. A shortened copy of the
      // block would no longer be identical to `growing`.
      const text = renderParagraph(block, block.text.slice(box[0].length), context);
      return `<input type="checkbox" disabled${box[1] === ' ' ? '' : ' checked'}><span>${text}</span>`;
    }
    // A text below code or a formula needs the margin of a paragraph.
    return isLoose || block !== first ? renderBlock(block, context) : renderParagraph(block, block.text, context);
  });
  return `${box ? TASK_ITEM : '<li'}${value}>${html.join('')}</li>`;
}

function renderFence(block: FenceBlock, { settings, fenceIndexBase, growing, addCode }: BlockContext): string {
  const { infoString, code, lineCount } = block;
  // Code in a quote also ends with the quote.
  const isOpen = !block.closed && block === growing;
  const fenceIndex = fenceIndexBase + block.index;
  const artifact = parseArtifactFenceInfo(infoString);
  // A card carries its own code and has no place for it in the HTML. Calling `addCode` for a card
  // would shift the code of the blocks after it.
  if (artifact && settings.artifactCards) {
    return renderArtifactCard(artifact, {
      fenceIndex,
      infoString,
      code,
      lineCount,
      generating: isOpen && settings.artifactStreaming,
      labels: settings.artifactLabels,
      lineCountTemplate: settings.codeLabels.lineCountTemplate,
    });
  }
  // The first word names the language: `js title` gives `js`, and an empty info string gives
  // `text`.
  const language = artifact?.lang ?? (infoString.split(/\s/)[0] || 'text');
  const isGrowing = isOpen && settings.deferTrailingBareLinks;
  addCode(code, language);
  return renderCodeBlock({ language, lineCount, fenceIndex, isGrowing }, settings);
}

function renderFormula(block: FormulaBlock, context: BlockContext): string {
  const { source, opener, closed } = block;
  // An opener without an end, in a block that no longer grows, is shown as ordinary text with its
  // delimiter unless the source looks like a formula.
  if (!closed && block !== context.growing && !beginsFormula(source)) {
    return `<p>${renderInlineMarkdown(opener + source, context)}</p>`;
  }
  // An open formula is completed before typesetting, for example `\sqrt{x` to `\sqrt{x}`. It works
  // on a copy of the macros, so a half-written definition doesn't reach other formulas.
  const html = closed ? context.renderMath(source, true) : renderGrowingMath(source, true, context.macros);
  return html && `<div class="math-block">${html}</div>`;
}

function renderTable(block: TableBlock, context: BlockContext): string {
  const { rows, alignments } = block;
  const renderRow = (row: string, tag: string, isGrowing: boolean) => {
    const cells = splitTableRow(row);
    const html = cells.map((cell, column) => {
      // Only the last cell of a growing row can be cut off. The cells before it are rendered as
      // finished text.
      const text = renderInlineMarkdown(cell, context, isGrowing && column === cells.length - 1);
      const words = isolateWords(text, cell, context.isRightToLeft);
      // `tag` may include an attribute, as in `th scope="col"`, so the end tag takes only its
      // first two characters. Cells beyond the known alignments are aligned left.
      return `<${tag} align="${alignments[column] ?? 'left'}">${words}</${tag.slice(0, 2)}>`;
    });
    return `<tr>${html.join('')}</tr>`;
  };
  const [header = '', ...body] = rows;
  const isGrowing = block === context.growing;
  const bodyRows = body.map((row, index) => renderRow(row, 'td', isGrowing && index === body.length - 1));
  return (
    `<div class="md-table-scroll" role="region" aria-label="${escapeHtml(context.settings.tableRegionLabel)}" tabindex="0">` +
    `<table><thead>${renderRow(header, 'th scope="col"', false)}</thead><tbody>${bodyRows.join('')}</tbody></table></div>`
  );
}

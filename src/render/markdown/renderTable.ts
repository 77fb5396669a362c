/*
 * Turns the lines of a Markdown table into an HTML table within a labelled region that can take
 * the keyboard focus. Lines are first split into cells, then the row below the header is tested
 * for column alignments, and only then are cells rendered. Each cell carries the line it came
 * from, because the inline renderer needs both.
 */
import { escapeHtml } from './escapeHtml';
import type { Line } from './lineReader';
import type { MarkdownSettings } from './markdownOptions';
import { renderTextOfLine } from './renderInlineMarkdown';

const ALIGNMENT_CELL = /^:?-+:?$/;

/** The first line is the header. The second gives the alignment when it looks like it, and is a row otherwise. */
export function renderTable(lines: readonly Line[], settings: MarkdownSettings): string {
  const [header = [], ...rows] = lines.map((line) => splitCells(line.trimmed).map((text) => ({ text, line })));
  const alignmentCells = rows[0]?.map(({ text }) => text.replace(/\s/g, '')) ?? [];
  // One cell that doesn't match makes the whole row data: `|---|x|` is shown in the body. Without
  // a second row, `every` is true for the empty list, which does no harm, since there are then no
  // rows to skip.
  const hasAlignment = alignmentCells.every((cell) => ALIGNMENT_CELL.test(cell));
  const alignments = hasAlignment ? alignmentCells.map(readAlignment) : [];
  const renderRow = (cells: typeof header, tag: string, attributes = '') => {
    const html = cells.map(({ text, line }, column) => {
      // The fallback covers tables without an alignment row and rows with more cells than that
      // row.
      const align = alignments[column] ?? 'left';
      return `<${tag}${attributes} align="${align}">${renderTextOfLine(text, line, settings)}</${tag}>`;
    });
    return `<tr>${html.join('')}</tr>`;
  };

  const body = (hasAlignment ? rows.slice(1) : rows).map((cells) => renderRow(cells, 'td')).join('');
  return (
    `<div class="md-table-scroll" role="region" aria-label="${escapeHtml(settings.tableRegionLabel)}" tabindex="0">` +
    `<table><thead>${renderRow(header, 'th', ' scope="col"')}</thead><tbody>${body}</tbody></table></div>`
  );
}

/** The last row of a growing text may still lack its closing pipe. */
function splitCells(line: string): string[] {
  // The first character is dropped unchecked, so a line must begin with a pipe. `| a | b |` and `|
  // a | b` both give `a` and `b`. Each pipe that remains separates cells, so one that belongs to
  // the content of a cell must not reach this point as a plain pipe.
  const inner = line.length > 1 && line.endsWith('|') ? line.slice(1, -1) : line.slice(1);
  return inner.split('|').map((cell) => cell.trim());
}

/**
 * Expects a cell without whitespace that has matched `ALIGNMENT_CELL`: `:-:` gives center, `--:`
 * gives right, and `:--` or `---` gives left.
 */
function readAlignment(cell: string): 'left' | 'center' | 'right' {
  if (!cell.endsWith(':')) return 'left';
  return cell.startsWith(':') && cell.length > 1 ? 'center' : 'right';
}

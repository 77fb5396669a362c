import { escapeHtml } from '../escapeHtml';
import { fillCount, type MarkdownSettings } from '../markdownOptions';
import { codeLanguageLabel } from './codeLanguageLabel';
import { highlightCode } from './highlightCode';
import { plainCode } from './plainCode';

const LONGEST_OPEN_BLOCK = 15;
const SHORTEST_BLOCK_TO_OPEN = 4;

// In characters of HTML: about a hundred lines.
const CODE_PART_LENGTH = 8000;
/** With fewer parts, laying out all of them is faster than finding out which ones are far from the screen. */
const MANY_CODE_PARTS = 40;
const CODE_LINE_HEIGHT_EM = 1.6;

/**
 * In characters: some thousand lines. The rest of a longer file isn't highlighted, because that takes a hundred times
 * as long as plain text.
 */
const LONGEST_COLOURED_CODE = 200_000;

const icon = (path: string) =>
  `<svg width="12" height="12" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${path}</svg>`;
const OPEN_ICON = icon('<rect x="3" y="3" width="18" height="18" rx="2"/><path d="M15 3v18"/>');
const DOWNLOAD_ICON = icon('<path d="M12 3v12m-5-5 5 5 5-5M4 20h16"/>');
const COPY_ICON = icon('<rect x="9" y="9" width="12" height="12" rx="2"/><path d="M5 15H3V3h12v2"/>');

interface CodeBlock {
  code: string;
  language: string;
  lineCount: number;
  /** Null for indented code, which has no fence. */
  fenceIndex: number | null;
  /** More lines may follow. */
  isGrowing?: boolean;
}

export function renderCodeBlock(block: CodeBlock, settings: MarkdownSettings): string {
  const { code, language, lineCount, fenceIndex, isGrowing } = block;
  const { codeActions, codeLabels } = settings;
  const isLong = lineCount > LONGEST_OPEN_BLOCK;
  const lang = escapeHtml(language);
  const openButton = (classes: string, label: string) =>
    `<button type="button" class="${classes}" data-artifact-lang="${lang}" title="${escapeHtml(codeLabels.openInSidePanel)}">${OPEN_ICON}${escapeHtml(label)}</button>`;

  let actions = '';
  if (codeActions === 'full') {
    if (lineCount >= SHORTEST_BLOCK_TO_OPEN) actions += openButton('code-open-btn', codeLabels.open);
    actions += `<button type="button" class="code-download-btn" data-artifact-lang="${lang}" title="${escapeHtml(codeLabels.download)}">${DOWNLOAD_ICON}</button>`;
  }
  actions += `<button type="button" class="code-copy-btn">${COPY_ICON}<span class="code-copy-label">${escapeHtml(codeLabels.copy)}</span></button>`;

  const lineCountText = isLong
    ? `<span class="code-lang-meta">${escapeHtml(fillCount(codeLabels.lineCountTemplate, lineCount))}</span>`
    : '';
  const classes = [isLong && 'code-collapsed', isGrowing && 'code-growing'].filter(Boolean).join(' ');
  let html =
    `<pre${classes && ` class="${classes}"`} data-lang="${lang}"${fenceIndex === null ? '' : ` data-fence-index="${fenceIndex}"`}>` +
    `<div class="code-header"><span class="code-lang">${escapeHtml(codeLanguageLabel(language))}${lineCountText}</span>` +
    `<div class="code-header-actions">${actions}</div></div><code>${divideLongCode(colourCode(plainCode(code), language))}</code>`;
  if (isLong) {
    const showAll = escapeHtml(fillCount(codeLabels.showAllTemplate, lineCount));
    html += `<div class="code-fade"></div><div class="code-expand-bar"><button type="button" class="code-expand-btn code-show-all-btn">${showAll}</button>`;
    if (codeActions === 'full') html += openButton('code-expand-btn primary code-open-btn', codeLabels.openInPanel);
    html += '</div>';
  }
  return `${html}</pre>`;
}

function colourCode(code: string, language: string): string {
  if (code.length <= LONGEST_COLOURED_CODE) return highlightCode(code, language);
  const end = code.lastIndexOf('\n', LONGEST_COLOURED_CODE) + 1;
  return highlightCode(code.slice(0, end), language) + escapeHtml(code.slice(end));
}

/**
 * Divides long code into parts of whole lines, which are laid out separately. Adding a line to a long file is then as
 * fast as to a short one.
 */
function divideLongCode(html: string): string {
  if (html.length <= CODE_PART_LENGTH) return html;
  const parts: string[] = [];
  let start = 0;
  let lineStart = 0;
  function endPart(end: number) {
    parts.push(html.slice(start, end));
    start = end;
  }
  // Tokens are matched as a whole, so that no part ends within one.
  for (const { 0: match, index } of html.matchAll(/<span[^>]*>[^<]*<\/span>|\n/g)) {
    if (match !== '\n') continue;
    // A line that is as long as a part becomes a part of its own.
    if (index - lineStart >= CODE_PART_LENGTH && lineStart > start) endPart(lineStart);
    lineStart = index + 1;
    if (index - start >= CODE_PART_LENGTH) endPart(lineStart);
  }
  endPart(html.length);
  const areSkipped = parts.length > MANY_CODE_PARTS;
  return parts
    .map(
      (part) =>
        `<span class="code-part${areSkipped ? ` is-skipped" ${heightOf(part)}` : '"'}>${divideLongLine(part)}</span>`,
    )
    .join('');
}

/** Divides a very long line, as in data files, into pieces that are laid out separately. */
function divideLongLine(part: string): string {
  if (part.length <= 2 * CODE_PART_LENGTH || part.trimEnd().includes('\n')) return part;
  const pieces = part.match(/(?:<span[^>]*>[^<]*<\/span>|&\w+;|[^<]){1,1000}/g) ?? [];
  return pieces.map((piece) => `<span class="code-piece">${piece}</span>`).join('');
}

/**
 * Returns a style with the height of the part, so that the browser can skip it while it is far from the screen. The
 * height is known because lines don't wrap.
 */
function heightOf(part: string): string {
  const lineCount = part.trimEnd().split('\n').length;
  return `style="contain-intrinsic-height:${(lineCount * CODE_LINE_HEIGHT_EM).toFixed(1)}em"`;
}

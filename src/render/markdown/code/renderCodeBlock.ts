/*
 * Builds the HTML frame of a code block: a header with the language and its buttons, a placeholder
 * for the code and, if the block is long, a bar to open it. The language and the labels are
 * escaped here. Class names and data attributes are shared with codeBlockControls.ts and
 * codeBlockMemory.ts, which find the elements by them, so they have to change together.
 */
import { escapeHtml } from '../escapeHtml';
import { fillCount, type MarkdownSettings } from '../markdownOptions';
import { CODE_PLACE } from '../pieces';
import { codeLanguageLabel } from './codeLanguageLabel';

/**
 * In lines: a block of 15 is shown in full, one of 16 starts collapsed.
 */
const LONGEST_OPEN_BLOCK = 15;
const SHORTEST_BLOCK_TO_OPEN = 4;

/**
 * `path` is inserted as it is, without escaping, so pass only fixed markup.
 */
const icon = (path: string) =>
  `<svg width="12" height="12" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${path}</svg>`;
const OPEN_ICON = icon('<rect x="3" y="3" width="18" height="18" rx="2"/><path d="M15 3v18"/>');
const DOWNLOAD_ICON = icon('<path d="M12 3v12m-5-5 5 5 5-5M4 20h16"/>');
const COPY_ICON = icon('<rect x="9" y="9" width="12" height="12" rx="2"/><path d="M5 15H3V3h12v2"/>');

interface CodeBlock {
  language: string;
  lineCount: number;
  /** Null for indented code, which has no fence. */
  fenceIndex: number | null;
  /** More lines may follow. */
  isGrowing?: boolean;
}

/** Returns the HTML around the code. */
export function renderCodeBlock(block: CodeBlock, settings: MarkdownSettings): string {
  const { language, lineCount, fenceIndex, isGrowing } = block;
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
  // The label has its own span because `labelCopyButton` replaces its whole text, and the icon has
  // to survive that.
  actions += `<button type="button" class="code-copy-btn">${COPY_ICON}<span class="code-copy-label">${escapeHtml(codeLabels.copy)}</span></button>`;

  const lineCountText = isLong
    ? `<span class="code-lang-meta">${escapeHtml(fillCount(codeLabels.lineCountTemplate, lineCount))}</span>`
    : '';
  const classes = [isLong && 'code-collapsed', isGrowing && 'code-growing'].filter(Boolean).join(' ');
  // The index is compared with null because 0 is the valid index of a first fence. Without the
  // attribute, `CodeBlockMemory` identifies the block by its element.
  let html =
    `<pre${classes && ` class="${classes}"`} data-lang="${lang}"${fenceIndex === null ? '' : ` data-fence-index="${fenceIndex}"`}>` +
    `<div class="code-header"><span class="code-lang">${escapeHtml(codeLanguageLabel(language))}${lineCountText}</span>` +
    `<div class="code-header-actions">${actions}</div></div><code>${CODE_PLACE}</code>`;
  if (isLong) {
    const showAll = escapeHtml(fillCount(codeLabels.showAllTemplate, lineCount));
    html += `<div class="code-fade"></div><div class="code-expand-bar"><button type="button" class="code-expand-btn code-show-all-btn">${showAll}</button>`;
    if (codeActions === 'full') html += openButton('code-expand-btn primary code-open-btn', codeLabels.openInPanel);
    html += '</div>';
  }
  return `${html}</pre>`;
}

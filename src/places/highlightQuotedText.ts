import { markdownToPlainText } from '../foundation/text/markdownPlainText';

const HIGHLIGHT_CLASS = 'reply-source-highlight';
const HIGHLIGHT_MS = 2_800;
const IGNORED = 'style, script, button, .katex-mathml, .code-header, .code-expand-bar, .artifact-card';
const BLOCK = 'p, li, blockquote, pre, td, th, h1, h2, h3, h4, h5, h6, .math-block';

/** Where a character of the normalized text stands in the page. */
interface Place {
  node: Text;
  start: number;
  end: number;
}

let clearTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Marks a quoted passage in a message for a moment and answers the first marked element. A passage that is missing or
 * stands there twice is left unmarked, since the wrong one would mislead.
 */
export function highlightQuotedText(message: HTMLElement, quote: string): HTMLElement | null {
  clearHighlight();
  const needle = markdownToPlainText(quote).replace(/\s+/g, ' ').trim();
  if (!needle) return null;

  const { text, places } = readText(message.querySelector('[data-assistant-body]') ?? message);
  const start = text.indexOf(needle);
  if (start === -1 || text.includes(needle, start + needle.length)) return null;

  const highlight = wrapPlaces(places.slice(start, start + needle.length));
  if (highlight) clearTimer = setTimeout(clearHighlight, HIGHLIGHT_MS);
  return highlight;
}

function clearHighlight(): void {
  clearTimeout(clearTimer);
  for (const element of document.querySelectorAll(`.${HIGHLIGHT_CLASS}`)) {
    const parent = element.parentNode;
    element.replaceWith(element.textContent);
    parent?.normalize();
  }
}

/** The text as a reader sees it: one space for each run of white space and between blocks. */
function readText(root: Element): { text: string; places: Place[] } {
  let text = '';
  const places: Place[] = [];
  let previousBlock: Element | null | undefined;

  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    if (node.parentElement?.closest(IGNORED)) continue;
    const block = node.parentElement?.closest(BLOCK);
    const isNewBlock = previousBlock !== undefined && block !== previousBlock;
    previousBlock = block;
    if (isNewBlock && text && !text.endsWith(' ') && !/^\s/.test(node.data)) {
      text += ' ';
      places.push({ node, start: 0, end: 0 });
    }
    for (const { 0: piece, index } of node.data.matchAll(/\s+|\S/g)) {
      const isSpace = /\s/.test(piece);
      const last = places.at(-1);
      if (isSpace && last && text.endsWith(' ')) {
        if (last.node === node) last.end = index + piece.length;
        continue;
      }
      text += isSpace ? ' ' : piece;
      places.push({ node, start: index, end: index + piece.length });
    }
  }
  return { text, places };
}

function wrapPlaces(places: Place[]): HTMLElement | null {
  const ranges = new Map<Text, { start: number; end: number }>();
  for (const { node, start, end } of places) {
    const range = ranges.get(node);
    ranges.set(node, { start: Math.min(range?.start ?? start, start), end: Math.max(range?.end ?? end, end) });
  }
  let first: HTMLElement | null = null;
  // Each node is split from its end, so the offsets before it stay true.
  for (const [node, { start, end }] of [...ranges].reverse()) {
    if (start === end) continue;
    const marked = node.splitText(start);
    marked.splitText(end - start);
    const span = document.createElement('span');
    span.className = HIGHLIGHT_CLASS;
    marked.replaceWith(span);
    span.append(marked);
    first = span;
  }
  return first;
}

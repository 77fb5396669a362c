import { markdownToPlainText } from '../foundation/text/markdownPlainText';

const HIGHLIGHT_CLASS = 'reply-source-highlight';
const HIGHLIGHT_MS = 2_800;
/** Of a formula, a quote holds the source, which is in the page as an annotation. */
const IGNORED =
  'style, script, button, .katex-html, .katex-mathml mrow, .code-header, .code-expand-bar, .artifact-card';
/** What a quote and the page have in common: neither spaces nor the marks of Markdown. */
const WORDS = /[^\s*_~`|\\$]+/g;

/** Where a character stands in the page. */
interface Place {
  node: Text;
  index: number;
}

let clearTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Marks a quoted passage in a message for a moment and answers the first marked element. A passage that is missing or
 * stands there twice is left unmarked, since the wrong one would mislead.
 */
export function highlightQuotedText(message: HTMLElement, quote: string): HTMLElement | null {
  clearHighlight();
  const needle = markdownToPlainText(quote).match(WORDS)?.join('');
  if (!needle) return null;

  const { text, places } = readText(message.querySelector('[data-assistant-body]') ?? message);
  const start = text.indexOf(needle);
  if (start === -1 || text.includes(needle, start + needle.length)) return null;

  clearTimer = setTimeout(clearHighlight, HIGHLIGHT_MS);
  return markPlaces(places.slice(start, start + needle.length));
}

function clearHighlight(): void {
  clearTimeout(clearTimer);
  for (const element of document.querySelectorAll(`.${HIGHLIGHT_CLASS}`)) {
    if (element.matches('.katex')) {
      element.classList.remove(HIGHLIGHT_CLASS);
      continue;
    }
    const parent = element.parentNode;
    element.replaceWith(element.textContent);
    parent?.normalize();
  }
}

/** Nothing but the words, one after the other. */
function readText(root: Element): { text: string; places: Place[] } {
  let text = '';
  const places: Place[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    if (node.parentElement?.closest(IGNORED)) continue;
    for (const { 0: word, index } of node.data.matchAll(WORDS)) {
      text += word;
      for (let offset = 0; offset < word.length; offset++) places.push({ node, index: index + offset });
    }
  }
  return { text, places };
}

function markPlaces(places: Place[]): HTMLElement | null {
  const nodes = [...new Set(places.map(({ node }) => node))];
  const marked = nodes.map((node, order) => {
    const formula = node.parentElement?.closest<HTMLElement>('.katex');
    if (formula) {
      formula.classList.add(HIGHLIGHT_CLASS);
      return formula;
    }
    const end = order === nodes.length - 1 ? (places.at(-1)?.index ?? 0) + 1 : node.length;
    const start = order === 0 ? (places[0]?.index ?? 0) : 0;
    node.splitText(end);
    const span = document.createElement('span');
    span.className = HIGHLIGHT_CLASS;
    const words = node.splitText(start);
    words.replaceWith(span);
    span.append(words);
    return span;
  });
  return marked[0] ?? null;
}

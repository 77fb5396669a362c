/** In characters. Longer pieces appear at once, because fading in a long text only delays the reader. */
const SOFT_STREAM_MAX_CHUNK = 160;
const SOFT_STREAM_FADE_MS = 400;

/** New text that is still fading in. The offsets refer to the visible text of the whole view. */
export interface SoftStreamFragment {
  start: number;
  end: number;
  /** In milliseconds, from `performance.now()`. */
  startedAt: number;
}

export interface SoftStreamedBlock {
  visibleText: string;
  /** Some of its text is in separate elements, which fade in. */
  hasFragments: boolean;
}

/**
 * Fades in new text. `elements` are the new blocks, which begin at `offset` in the visible text. `previousText` is the
 * text that was shown in their place, or null if they don't continue it.
 */
export function applySoftStreaming(
  elements: readonly Element[],
  offset: number,
  previousText: string | null,
  previousFragments: readonly SoftStreamFragment[],
  now: number,
): { blocks: SoftStreamedBlock[]; fragments: SoftStreamFragment[] } {
  const texts = elements.map(collectVisibleText);
  const visibleTexts = texts.map((nodes) => nodes.map((node) => node.data).join(''));
  const text = visibleTexts.join('');

  const fragments: SoftStreamFragment[] = [];
  if (previousText !== null && text.startsWith(previousText)) {
    fragments.push(...previousFragments.filter((fragment) => now - fragment.startedAt < SOFT_STREAM_FADE_MS));
    const growth = text.length - previousText.length;
    if (growth > 0 && growth <= SOFT_STREAM_MAX_CHUNK) {
      fragments.push({ start: offset + previousText.length, end: offset + text.length, startedAt: now });
    }
  }

  let start = offset;
  const blocks = visibleTexts.map((visibleText, index) => {
    const hasFragments = wrapFragments(texts[index] ?? [], start, fragments, now);
    start += visibleText.length;
    return { visibleText, hasFragments };
  });
  return { blocks, fragments };
}

/**
 * Text that isn't read: the headers of code blocks, whose code fades in separately, and the hidden copies of formulas.
 */
const UNREAD = 'pre, .katex-mathml';

function collectVisibleText(block: Element): Text[] {
  const hasUnread = block.matches(UNREAD) || block.querySelector(UNREAD) !== null;
  const texts: Text[] = [];
  const walker = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  for (let text = walker.nextNode(); text; text = walker.nextNode()) {
    if (!hasUnread || !text.parentElement?.closest(UNREAD)) texts.push(text as Text);
  }
  return texts;
}

/** Returns a string that identifies an element with fading words, or null for any other node. */
export function fadingWords(node: Node): string | null {
  if (!(node instanceof HTMLElement) || node.dataset.newtextSeq === undefined) return null;
  return `${node.dataset.newtextSeq} ${node.textContent}`;
}

/**
 * Puts new text into elements that fade in. Any update may re-create them, so each fade starts at the age of its text.
 */
function wrapFragments(
  texts: readonly Text[],
  offset: number,
  fragments: readonly SoftStreamFragment[],
  now: number,
): boolean {
  let hasWrapped = false;
  let start = offset;
  for (const text of texts) {
    const { data } = text;
    const pieces: (string | Element)[] = [];
    let position = 0;
    for (const fragment of fragments) {
      const from = Math.max(fragment.start - start, position);
      const to = Math.min(fragment.end - start, data.length);
      if (from >= to) continue;
      if (from > position) pieces.push(data.slice(position, from));
      const span = document.createElement('span');
      span.className = 'md-soft-stream-fragment';
      span.dataset.newtextSeq = String(fragment.start);
      span.style.animationDelay = `${Math.round(fragment.startedAt - now)}ms`;
      span.textContent = data.slice(from, to);
      pieces.push(span);
      position = to;
    }
    // Another element within a formula would move its characters.
    if (pieces.length > 0 && !text.parentElement?.closest('.katex')) {
      if (position < data.length) pieces.push(data.slice(position));
      text.replaceWith(...pieces);
      hasWrapped = true;
    }
    start += data.length;
  }
  return hasWrapped;
}

/** In characters. Longer pieces appear at once: a long text that fades in as a whole only delays the reader. */
const SOFT_STREAM_MAX_CHUNK = 160;
const SOFT_STREAM_FADE_MS = 400;

/** New text that still fades in. The offsets count the visible text of the whole view. */
export interface SoftStreamFragment {
  start: number;
  end: number;
  /** Milliseconds of `performance.now()`. */
  startedAt: number;
}

export interface SoftStreamedBlock {
  visibleText: string;
  /** Some of its text stands in elements of its own, which fade. */
  hasFragments: boolean;
}

/**
 * Lets new text fade in. `elements` are the new blocks, which begin at `offset` of the visible text; `previousText` is
 * what the reader saw in their place, or null when they don't continue it.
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

/** The text that a reader sees as text: no button labels, no code headers, no hidden copies of formulas. */
function collectVisibleText(root: Node): Text[] {
  const texts: Text[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) =>
    node instanceof Element && node.matches('button, .code-header, .code-expand-bar, .katex-mathml')
      ? NodeFilter.FILTER_REJECT
      : NodeFilter.FILTER_ACCEPT,
  );
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (node instanceof Text) texts.push(node);
  }
  return texts;
}

/** The elements are new at every update, so each fade goes on at the age of its fragment. */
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
    if (pieces.length > 0) {
      if (position < data.length) pieces.push(data.slice(position));
      text.replaceWith(...pieces);
      hasWrapped = true;
    }
    start += data.length;
  }
  return hasWrapped;
}

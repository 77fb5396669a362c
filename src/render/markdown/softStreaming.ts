/** Larger pieces appear at once: a long text that fades in as a whole only delays the reader. */
const LONGEST_FADING_PIECE = 160;
const FADE_MS = 400;

/** New text that still fades in. The offsets count the visible text of the whole view. */
export interface SoftStreamFragment {
  start: number;
  end: number;
  /** Milliseconds of `performance.now()`. */
  startedAt: number;
}

/** The text that a reader sees as text: no button labels, no code headers, no hidden copies of formulas. */
export function collectVisibleText(root: Node): Text[] {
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

/** `previousLength` is null when the text is not a continuation of the one shown before. */
export function nextFragments(
  fragments: readonly SoftStreamFragment[],
  previousLength: number | null,
  length: number,
  now: number,
): SoftStreamFragment[] {
  if (previousLength === null) return [];
  const next = fragments.filter((fragment) => now - fragment.startedAt < FADE_MS);
  const growth = length - previousLength;
  if (growth > 0 && growth <= LONGEST_FADING_PIECE) next.push({ start: previousLength, end: length, startedAt: now });
  return next;
}

/** Wraps what still fades. The elements are new at every update, so each fade goes on at the age of its fragment. */
export function wrapFragments(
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

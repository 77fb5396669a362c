/** Screen readers miss a text that is there as soon as its region, or that is the same as the one before. */
const PAUSE_MS = 100;
/**
 * Longer than a screen reader needs to notice the text. Later, users would only come across it at the end of the page.
 */
const KEPT_MS = 2000;
/** Screen readers say each typed letter, which would cut an earlier text off. */
const AFTER_TYPING_MS = 700;

let region: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
const waiting: string[] = [];

/**
 * Live region: lets a screen reader say a short text that isn't shown. Use it for a result that is only visible, while
 * the focus stays where it was.
 */
export function announce(text: string): void {
  waiting.push(text);
  if (waiting.length > 1) return;
  const status = region?.isConnected ? region : createRegion();
  region = status;
  status.replaceChildren();
  clearTimeout(timer);
  timer = setTimeout(() => {
    status.append(...waiting.splice(0).map(createLine));
    timer = setTimeout(() => status.replaceChildren(), KEPT_MS);
  }, PAUSE_MS);
}

/** Debounced: announces the result of a search once the user stops typing. Returns a function that cancels it. */
export function announceAfterTyping(text: string): () => void {
  const waiting = setTimeout(() => announce(text), AFTER_TYPING_MS);
  return () => clearTimeout(waiting);
}

function createRegion(): HTMLElement {
  const status = document.createElement('div');
  // Not the role "status", whose name a screen reader says even for an empty region.
  status.ariaLive = 'polite';
  status.className = 'qv-visually-hidden';
  document.body.append(status);
  return status;
}

function createLine(text: string): HTMLElement {
  const line = document.createElement('p');
  line.textContent = text;
  return line;
}

/**
 * Builds the static HTML of the overlay as a string and holds the small helpers that look up and
 * position its elements. Icons and buttons are put together from templates when the module loads,
 * and each button carries its command in `data-action`, by which the toolbar finds it. `find`
 * searches the live document, so `MARKUP` must have been inserted before it is called.
 */
const icon = (path: string, size = 17) =>
  `<svg width="${size}" height="${size}" viewBox="0 0 24 24" aria-hidden="true">${path}</svg>`;
/**
 * The arguments go into the HTML unescaped, so they must stay literals like the ones below. The
 * label is also the text of the tooltip, which reads `aria-label`.
 */
const button = (action: string, label: string, path: string) =>
  `<button type="button" data-action="${action}" aria-label="${label}">${icon(path)}</button>`;

export const CHEVRON = icon('<path d="m6 9 6 6 6-6"/>', 12);
export const CHECK =
  '<svg width="11" height="11" viewBox="0 0 12 12" aria-hidden="true"><path d="M2.5 6.5 5 9l4.5-6"/></svg>';

/** The page, from the bottom layer to the top. The host's texts are added later, as plain text. */
export const MARKUP = `
<canvas class="picture"></canvas>
<div class="region"><span class="size" hidden></span></div>
<canvas class="marks" hidden></canvas>
<div class="surface bar" role="toolbar" hidden>
  ${button('rect', 'Rectangle', '<rect width="18" height="18" x="3" y="3" rx="2"/>')}
  ${button('text', 'Text', '<path d="M12 4v16"/><path d="M4 7V5a1 1 0 0 1 1-1h14a1 1 0 0 1 1 1v2"/><path d="M9 20h6"/>')}
  <hr>
  ${button('undo', 'Undo', '<path d="M9 14 4 9l5-5"/><path d="M4 9h10.5a5.5 5.5 0 0 1 5.5 5.5 5.5 5.5 0 0 1-5.5 5.5H11"/>')}
  ${button('redo', 'Redo', '<path d="m15 14 5-5-5-5"/><path d="M20 9H9.5A5.5 5.5 0 0 0 4 14.5 5.5 5.5 0 0 0 9.5 20H13"/>')}
  <hr>
  ${button('download', 'Save to file', '<path d="M12 15V3"/><path d="M21 15v4a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-4"/><path d="m7 10 5 5 5-5"/>')}
  <hr>
  ${button('cancel', 'Cancel', '<path d="M18 6 6 18"/><path d="m6 6 12 12"/>')}
  ${button('confirm', 'Confirm', '<path d="M20 6 9 17l-5-5"/>')}
</div>
<div class="surface options" hidden></div>
<input class="note" maxlength="200" spellcheck="false" hidden>
<div class="surface loupe" hidden>
  <div class="glass"><canvas></canvas></div>
  <dl><dt>LOC</dt><dd class="place">0, 0</dd><dt>HEX</dt><dd><i></i><span class="hex">#000000</span></dd></dl>
  <p class="hint"></p>
  <p class="copied" hidden>Copied!</p>
</div>
<div class="surface tooltip" role="tooltip" hidden></div>
<p class="surface notice" role="alert" hidden>
  ${icon('<circle cx="12" cy="12" r="10"/><path d="M12 8v4"/><path d="M12 16h.01"/>', 16)}<span></span>
</p>`;

/**
 * Throws instead of returning null, so callers need no check. `Found` is only the caller's claim:
 * the element's real type isn't tested.
 */
export function find<Found extends HTMLElement = HTMLElement>(selector: string): Found {
  const found = document.querySelector<Found>(selector);
  if (!found) throw new Error(`The overlay has no ${selector}`);
  return found;
}

export function place(element: HTMLElement, { x, y }: { x: number; y: number }): void {
  element.style.left = `${x}px`;
  element.style.top = `${y}px`;
}

/** Returns the horizontal position that keeps an element of this width inside the window. */
export function keepInside(x: number, width: number): number {
  // With a window of 1000 and a width of 300, x = 800 becomes 696 and x = -50 becomes 4. The outer
  // maximum wins if the element is wider than the window, so its left edge stays visible.
  return Math.max(4, Math.min(x, window.innerWidth - width - 4));
}

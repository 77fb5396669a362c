import { pressedKeys, shortcutSignature } from '../shortcuts/shortcutKeys';

/** What the browser answers with windows of its own, such as one that saves this page, its history, or a new tab. */
const BROWSER_KEYS = new Set(
  [
    ...['s', 'p', 'o', 'u', 'h', 'j', 'd', 'n', 't'].map((key) => ({ key, mod: true })),
    ...['o', 'd', 'n', 't', 'b', 'Delete'].map((key) => ({ key, mod: true, shift: true })),
    { key: 'Escape', shift: true },
    { key: 'F1' },
    // Whoever works on the app needs the developer tools.
    ...(import.meta.env.DEV
      ? []
      : [{ key: 'F12' }, ...['i', 'j', 'c'].map((key) => ({ key, mod: true, shift: true }))]),
  ].map(shortcutSignature),
);

/** Keys that mean something to a browser only. Where the app gives one a meaning, that is not affected. */
export function dropBrowserKeys(): void {
  window.addEventListener('keydown', (event) => {
    if (BROWSER_KEYS.has(shortcutSignature(pressedKeys(event)))) event.preventDefault();
  });
}

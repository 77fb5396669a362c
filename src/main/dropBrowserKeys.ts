import { pressedKeys, shortcutSignature } from '../shortcuts/shortcutKeys';

/**
 * Keys for which the browser opens something of its own, such as a dialog for saving the page, its history or a new
 * tab.
 */
const BROWSER_KEYS = new Set(
  [
    ...['s', 'p', 'o', 'u', 'h', 'j', 'd', 'n', 't'].map((key) => ({ key, mod: true })),
    ...['o', 'd', 'n', 't', 'b', 'Delete'].map((key) => ({ key, mod: true, shift: true })),
    { key: 'Escape', shift: true },
    { key: 'F1' },
    // Keeps the developer tools reachable in development.
    ...(import.meta.env.DEV
      ? []
      : [{ key: 'F12' }, ...['i', 'j', 'c'].map((key) => ({ key, mod: true, shift: true }))]),
  ].map(shortcutSignature),
);

/** Blocks keys that are useful only in a browser. The app's own shortcuts with the same keys still work. */
export function dropBrowserKeys(): void {
  window.addEventListener('keydown', (event) => {
    if (BROWSER_KEYS.has(shortcutSignature(pressedKeys(event)))) event.preventDefault();
  });
}

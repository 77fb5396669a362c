/**
 * Keys for which the browser opens something of its own, such as a dialog for saving the page, its history or a new
 * tab. Ctrl+Shift+R would reload the page, but the app uses it. `mod` is Control or Command.
 */
export const BROWSER_KEYS: readonly { key: string; mod?: boolean; shift?: boolean }[] = [
  ...['s', 'p', 'o', 'u', 'h', 'j', 'd', 'n', 't'].map((key) => ({ key, mod: true })),
  ...['o', 'd', 'n', 't', 'b', 'r', 'Delete'].map((key) => ({ key, mod: true, shift: true })),
  { key: 'Escape', shift: true },
  { key: 'F1' },
  { key: 'F7' },
];

/** Keys for the browser's developer tools. */
export const DEVELOPER_KEYS: typeof BROWSER_KEYS = [
  { key: 'F12' },
  ...['i', 'j', 'c'].map((key) => ({ key, mod: true, shift: true })),
];

import { expect, test } from 'vitest';
import { dropBrowserKeys } from './dropBrowserKeys';

test('keys that open something of the browser are blocked, but not copy, find and undo', () => {
  dropBrowserKeys();
  const reachesBrowser = (key: string, more: KeyboardEventInit = { ctrlKey: true }) =>
    window.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true, ...more }));
  expect(['s', 'p', 'h', 't'].map((key) => reachesBrowser(key))).toEqual([false, false, false, false]);
  // The S key of a Russian keyboard.
  expect(reachesBrowser('ы', { code: 'KeyS', ctrlKey: true })).toBe(false);
  expect(reachesBrowser('F1', {})).toBe(false);
  expect(['c', 'f', 'z'].map((key) => reachesBrowser(key))).toEqual([true, true, true]);
  expect([reachesBrowser('s', {}), reachesBrowser('Escape', {})]).toEqual([true, true]);
});

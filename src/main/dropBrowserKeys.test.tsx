import { expect, test } from 'vitest';
import { dropBrowserKeys } from './dropBrowserKeys';

test('the browser gets the keys of every page, such as copy and find, but none for windows of its own', () => {
  dropBrowserKeys();
  const reachesBrowser = (key: string, more: KeyboardEventInit = { ctrlKey: true }) =>
    window.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true, ...more }));
  expect(['s', 'p', 'h', 't'].map((key) => reachesBrowser(key))).toEqual([false, false, false, false]);
  // The S of a Russian keyboard.
  expect(reachesBrowser('ы', { code: 'KeyS', ctrlKey: true })).toBe(false);
  expect(reachesBrowser('F1', {})).toBe(false);
  expect(['c', 'f', 'z'].map((key) => reachesBrowser(key))).toEqual([true, true, true]);
  expect([reachesBrowser('s', {}), reachesBrowser('Escape', {})]).toEqual([true, true]);
});

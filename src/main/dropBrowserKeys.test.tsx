import { expect, test } from 'vitest';
import { dropBrowserKeys } from './dropBrowserKeys';

const reachesBrowser = (key: string, more: KeyboardEventInit = { ctrlKey: true }, target: EventTarget = window) =>
  target.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true, bubbles: true, ...more }));

test('keys that open something of the browser are blocked, but not copy, find and undo', () => {
  dropBrowserKeys(null);
  expect(['s', 'p', 'h', 't'].map((key) => reachesBrowser(key))).toEqual([false, false, false, false]);
  // The S key of a Russian keyboard.
  expect(reachesBrowser('ы', { code: 'KeyS', ctrlKey: true })).toBe(false);
  expect(reachesBrowser('F1', {})).toBe(false);
  expect(['c', 'f', 'z'].map((key) => reachesBrowser(key))).toEqual([true, true, true]);
  expect([reachesBrowser('s', {}), reachesBrowser('Escape', {})]).toEqual([true, true]);
});

test('a small window leaves only the keys that edit text to the browser', () => {
  dropBrowserKeys('quick-ask');
  const field = document.body.appendChild(document.createElement('textarea'));
  const kept = (keys: string[], more?: KeyboardEventInit) => keys.filter((key) => reachesBrowser(key, more, field));
  expect(kept(['a', 'c', 'f', 'g', '+', 'r', 'v', 'w', 'z', 'Backspace'])).toEqual([
    ...['a', 'c', 'v', 'w', 'z', 'Backspace'],
  ]);
  expect(kept(['ArrowLeft', 'Delete', 'm', 'z'], { ctrlKey: true, shiftKey: true })).toEqual(['ArrowLeft', 'z']);
  expect(kept(['F3', 'F7', 'F11', 'f', 'Escape'], {})).toEqual(['f', 'Escape']);
});

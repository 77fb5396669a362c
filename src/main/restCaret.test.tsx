import { expect, test, vi } from 'vitest';
import { restCaret } from './restCaret';

test('the caret stops blinking after ten seconds, and continues with the next key', () => {
  vi.useFakeTimers();
  restCaret();
  const field = document.body.appendChild(document.createElement('p')).appendChild(document.createElement('input'));
  const animation = () => getComputedStyle(field).getPropertyValue('caret-animation');
  field.focus();
  expect(animation()).toBe('auto');
  vi.advanceTimersByTime(10_000);
  expect(animation()).toBe('manual');
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  expect(animation()).toBe('auto');
  vi.useRealTimers();
});

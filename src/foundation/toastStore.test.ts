/*
 * Checks how long a toast stays open, using fake timers so that each wait is exact. The store is
 * shared by the tests, so each one ends by dismissing its toast.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { showToast, useToastStore } from './toastStore';

const shown = () => useToastStore.getState().toast?.message;

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Comes before the real timers return, so that the pending fake timer is cleared by the fake
  // `clearTimeout`.
  useToastStore.getState().dismiss();
  vi.useRealTimers();
});

test('a toast that replaces another stays for its full time', () => {
  showToast('first');
  vi.advanceTimersByTime(1_500);
  showToast('second');
  vi.advanceTimersByTime(1_999);
  expect(shown()).toBe('second');
  vi.advanceTimersByTime(1);
  expect(shown()).toBeUndefined();
});

test('a toast with an action stays longer, and does not close while it is held', () => {
  showToast('deleted', 'info', { action: { label: 'Undo', onClick: () => {} } });
  vi.advanceTimersByTime(4_999);
  expect(shown()).toBe('deleted');
  useToastStore.getState().hold();
  vi.advanceTimersByTime(60_000);
  expect(shown()).toBe('deleted');
  useToastStore.getState().release();
  vi.advanceTimersByTime(2_000);
  expect(shown()).toBeUndefined();
});

// The English text has 79 characters, so 79 × 80 = 6,320 ms. The Chinese one has 24 Han characters
// and 3 marks, counted as 75 letters: 6,000 ms.
test.each([
  'Microphone access is blocked. Allow it in your system settings, then try again.',
  '麦克风访问已被阻止。请在系统设置中允许访问，然后重试。',
])('two sentences stay long enough to be read: %s', (advice) => {
  showToast(advice, 'error');
  vi.advanceTimersByTime(5_000);
  expect(shown()).toBe(advice);
  vi.advanceTimersByTime(3_000);
  expect(shown()).toBeUndefined();
});

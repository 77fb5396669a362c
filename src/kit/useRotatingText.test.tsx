import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useRotatingText } from './useRotatingText';

test('texts follow each other in order after a fade, wait while paused, and rest after one round', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.9);
  vi.useFakeTimers();
  const texts = ['one', 'two', 'three'];
  const { result, rerender, act } = await renderHook(
    (options) => useRotatingText(texts, { intervalMs: 1000, fadeMs: 100, ...options }),
    { initialProps: { paused: true } },
  );
  await act(() => vi.advanceTimersByTime(5000));
  expect(result.current.text).toBe('three');

  await rerender({ paused: false });
  await act(() => vi.advanceTimersByTime(1000));
  expect(result.current).toMatchObject({ text: 'three', style: { opacity: 0 } });
  await act(() => vi.advanceTimersByTime(100));
  expect(result.current).toMatchObject({ text: 'one', style: { opacity: 1 } });
  await act(() => vi.advanceTimersByTime(10_000));
  expect(result.current).toMatchObject({ text: 'three', style: { opacity: 1 } });
  vi.useRealTimers();
});

import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useRotatingText } from './useRotatingText';

test('texts rotate in order, except while paused or after five changes without user input', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.9);
  vi.useFakeTimers();
  const texts = ['one', 'two', 'three'];
  const element = document.createElement('p');
  const { result, rerender, act } = await renderHook(
    (options) => {
      const rotating = useRotatingText(texts, { intervalMs: 1000, fadeMs: 300, ...options });
      rotating.ref.current = element;
      return rotating;
    },
    { initialProps: { paused: true } },
  );
  await act(() => vi.advanceTimersByTime(5000));
  expect(result.current.text).toBe('three');

  await rerender({ paused: false });
  await act(() => vi.advanceTimersByTime(1299));
  expect([result.current.text, element.style.opacity]).toEqual(['three', '0.33']);
  await act(() => vi.advanceTimersByTime(1));
  expect([result.current.text, element.style.opacity]).toEqual(['one', '0']);
  await act(() => vi.advanceTimersByTime(300));
  expect(element.style.opacity).toBe('');

  await act(() => vi.advanceTimersByTime(20_000));
  expect(result.current.text).toBe('two');
  window.dispatchEvent(new PointerEvent('pointermove'));
  await act(() => vi.advanceTimersByTime(1300));
  expect(result.current.text).toBe('three');
  vi.useRealTimers();
});

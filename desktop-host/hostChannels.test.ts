import { expect, test, vi } from 'vitest';
import { createTestChannels } from './createTestChannels.testing';

const QUICK_ASK = { from: ['quick-ask'], label: 'Quick Ask resizing' } as const;

test('a channel accepts calls only from the windows that it names', async () => {
  const { answer, callFrom } = createTestChannels();
  const resize = vi.fn();
  answer('quick-ask:resize', QUICK_ASK, resize);
  await callFrom('quick-ask', 'quick-ask:resize', 200);
  await expect(callFrom('main', 'quick-ask:resize', 300)).rejects.toThrow(
    'Quick Ask resizing is unavailable to this window',
  );
  expect(resize.mock.calls).toEqual([[200]]);
});

test('with `answersFailures`, refusals and errors are returned as text that begins with their type', async () => {
  const { answer, call, callFrom } = createTestChannels();
  answer('clipboard:copy-image', { from: ['main'], label: 'Image clipboard access', answersFailures: true }, () => {
    throw new TypeError('no picture');
  });
  expect(await call('clipboard:copy-image')).toEqual({ success: false, error: 'TypeError: no picture' });
  expect(await callFrom('desktop-zibbo', 'clipboard:copy-image')).toEqual({
    success: false,
    error: 'Error: Image clipboard access is unavailable to this window',
  });
});

test('a message from another window is dropped', async () => {
  const { receive, callFrom } = createTestChannels();
  const move = vi.fn();
  receive('desktop-zibbo:drag-move', { from: ['desktop-zibbo'], label: 'Desktop Zibbo dragging' }, move);
  await callFrom('main', 'desktop-zibbo:drag-move', { x: 1, y: 1 });
  await callFrom('desktop-zibbo', 'desktop-zibbo:drag-move', { x: 2, y: 2 });
  expect(move.mock.calls).toEqual([[{ x: 2, y: 2 }]]);
});

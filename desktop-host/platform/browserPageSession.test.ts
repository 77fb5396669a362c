import { expect, test, vi } from 'vitest';
import { BrowserPageSession } from './browserPageSession';
import type { DevToolsSession } from './devTools';
import type { AdoptedWindow } from './windowSystem';

test('a window that never came is forgotten, and one that the host has opened for itself is there for the next page', async () => {
  const [first, last] = [{}, {}].map(() => ({ target: { closed: new Promise(() => {}) } }) as AdoptedWindow);
  const open = vi.fn<() => Promise<AdoptedWindow>>();
  open.mockResolvedValueOnce(first as AdoptedWindow);
  open.mockRejectedValueOnce(new Error('The browser is ending'));
  open.mockResolvedValueOnce(last as AdoptedWindow);
  const session = new BrowserPageSession({} as DevToolsSession, open);

  await session.takeWindow();
  await expect(session.takeWindow()).rejects.toThrow('ending');
  expect(await session.page()).toBe(last?.target);
  expect(await session.takeWindow()).toBe(last);
});

import { expect, test, vi } from 'vitest';
import { BrowserPageSession } from './browserPageSession';
import type { DevToolsSession } from './devTools';
import type { AdoptedWindow } from './windowSystem';

test('a failed window is opened again, and the next page reuses a window that was opened for a command', async () => {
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

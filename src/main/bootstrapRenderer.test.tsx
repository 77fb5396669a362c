import { expect, test, vi } from 'vitest';
import { bootstrapRenderer } from './bootstrapRenderer';
import { resolveWindowRoot } from './resolveWindowRoot';
import { showStartFailure } from './showStartFailure';

vi.mock('./resolveWindowRoot');

test("a window whose root can't be loaded shows an error", async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('Failed to fetch dynamically imported module');
  vi.mocked(resolveWindowRoot).mockRejectedValue(failure);
  document.body.innerHTML = '<div id="root">old</div>';

  await bootstrapRenderer().catch(showStartFailure);

  expect(document.body.textContent).toBe('Quorvanel couldn’t start. Please close and reopen the app.');
  expect(log).toHaveBeenCalledExactlyOnceWith('[main] Renderer bootstrap failed:', failure);
});

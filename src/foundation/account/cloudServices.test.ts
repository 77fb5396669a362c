/*
 * Checks that a sign-out keeps a service that is still loading from starting, and that a service
 * whose loading fails is logged without holding back the others.
 */
import { expect, test, vi } from 'vitest';
import { registerCloudServices, startRegisteredServices, stopCloudServices } from './cloudServices';

test('a service that finishes loading after the sign-out is stopped, not started', async () => {
  const sync = { start: vi.fn(), stop: vi.fn() };
  let finishLoading = (_service: typeof sync) => {};
  const load = () => new Promise<typeof sync>((resolve) => (finishLoading = resolve));
  const models = { start: vi.fn() };
  registerCloudServices([
    { name: 'Sync', load },
    { name: 'Models', load: async () => models },
  ]);

  startRegisteredServices(() => true);
  // The stop below calls `load` again, which overwrites `finishLoading`, so the first resolver is
  // kept here.
  const finishFirstLoading = finishLoading;
  await vi.waitFor(() => expect(models.start).toHaveBeenCalledTimes(1));
  const isModelsRunCurrent = models.start.mock.calls[0]?.[0];
  expect(isModelsRunCurrent()).toBe(true);

  const stopped = stopCloudServices();
  // Already false before the stop is awaited, because the run counter increases synchronously.
  expect(isModelsRunCurrent()).toBe(false);
  finishFirstLoading(sync);
  finishLoading(sync);
  await stopped;
  expect(sync.start).not.toHaveBeenCalled();
  expect(sync.stop).toHaveBeenCalled();
});

test('a failing service does not keep the others from starting', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const models = { start: vi.fn() };
  const failure = new Error('No network');
  registerCloudServices([
    { name: 'Cloud sync init', load: () => Promise.reject(failure) },
    { name: 'Models', load: async () => models },
  ]);

  startRegisteredServices(() => true);
  await vi.waitFor(() => expect(models.start).toHaveBeenCalledTimes(1));
  expect(warn).toHaveBeenCalledWith('[user-store] Cloud sync init failed:', failure);
  // Loads the failing service once more, because no loaded copy was kept. Its rejection doesn't
  // reach this line.
  await stopCloudServices();
});

import { expect, test, vi } from 'vitest';
import { loadPageCode } from './loadPageCode.testing';
import { playHistory } from './playHistory.testing';

test('whatever happens to the computers of an account, they end up with the same, and with all that was stored', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const loadPage = await loadPageCode();
  const seeds = Array.from({ length: 24 }, (_, n) => n + 1);
  const histories = await Promise.all(seeds.map((seed) => playHistory(seed, loadPage)));
  const failed = histories
    .map(({ faults, story }, n) => ({ seed: n + 1, faults, story }))
    .filter((it) => it.faults.length);
  expect(failed).toEqual([]);
});

import { expect, test } from 'vitest';
import { formatElapsed, formatLiveElapsed } from './formatElapsed';

test.each([
  [-5, '0.0s', '0s'],
  [50, '0.1s', '0s'],
  [999, '1.0s', '0s'],
  [59_949, '59.9s', '59s'],
  [59_950, '1m 0s', '59s'],
  [61_500, '1m 2s', '1m 1s'],
  [3_599_500, '1h 0m 0s', '59m 59s'],
  [3_723_000, '1h 2m 3s', '1h 2m 3s'],
])('%i ms are shown as %s when finished, and as %s while running', (ms, over, running) => {
  expect(formatElapsed(ms)).toBe(over);
  expect(formatLiveElapsed(ms)).toBe(running);
});

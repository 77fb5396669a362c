/*
 * Runs the web title polling against a stubbed `fetch` under fake time, and records both callbacks
 * in one mock, so each case checks which outcome came and that no second one followed. No sync run
 * is started, so nothing is stored.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../foundation/account/accountPeers.testing';
import { apiClient } from '../foundation/api/apiClient';
import { scheduleWebTitleCatchUp } from './titleCatchUp';

beforeEach(() => {
  vi.useFakeTimers();
  apiClient.setAccessToken(tokenOf('ann'));
  return () => vi.useRealTimers();
});

// Requests follow at 700, 1,600, 2,800, 4,400 and 6,600 ms, so a change at 5,000 ms is noticed
// after the fifth pause, before another request.
test.each([
  { rule: 'takes the first generated title', titles: ['New conversation', ' Hi ', ' Greeting '], result: 'Greeting' },
  { rule: 'gives up if there is none', titles: ['Hi'], result: 'timeout' },
  { rule: 'ends silently if another request has taken over', titles: ['Hi'], replacedMs: 5_000, result: undefined },
  { rule: 'gives up if the account changes', titles: ['Hi'], signOutMs: 5_000, result: 'timeout' },
])('$rule', async ({ titles, replacedMs = Number.POSITIVE_INFINITY, signOutMs, result }) => {
  // Once the list is used up, the placeholder repeats and polling goes on.
  const fetchTitle = vi.fn(async () => Response.json({ success: true, data: { title: titles.shift() ?? 'Hi' } }));
  vi.stubGlobal('fetch', fetchTitle);
  const start = Date.now();
  const end = vi.fn();
  const catchUp = scheduleWebTitleCatchUp({
    conversationId: 'c',
    placeholderTitle: 'Hi',
    pendingTitles: ['New conversation'],
    isActive: () => Date.now() - start < replacedMs,
    onResolved: end,
    onTimeout: () => end('timeout'),
  });
  if (signOutMs) setTimeout(() => apiClient.clearTokens(), signOutMs);
  await vi.runAllTimersAsync();
  await catchUp;
  // An undefined `result` means neither callback ran.
  expect(end.mock.calls).toEqual(result ? [[result]] : []);
  expect(fetchTitle.mock.calls.length).toBeLessThanOrEqual(10);
});

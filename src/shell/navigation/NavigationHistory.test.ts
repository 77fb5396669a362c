/*
 * Tests the history alone, without stores or React: how it limits its length, drops the way
 * forward and merges equal routes. Conversation routes with numbers as ids stand for the visited
 * pages.
 */
import { expect, test } from 'vitest';
import { NAVIGATION_HISTORY_LIMIT, NavigationHistory } from './NavigationHistory';
import type { Route } from './routes';

const chat = (id: number): Route => ({ kind: 'conversation', id: String(id) });

function visit(...ids: number[]): NavigationHistory {
  const history = new NavigationHistory(chat(ids[0] ?? 0));
  for (const id of ids.slice(1)) history.capture(chat(id));
  return history;
}

test('keeps the newest routes, and drops the way forward when a new route is captured', () => {
  // With a limit of 100, this visits 0 to 104 and keeps 5 to 104, so 99 steps lead back to 5.
  const history = visit(...Array.from({ length: NAVIGATION_HISTORY_LIMIT + 5 }, (_, id) => id));
  let steps = 0;
  while (history.navigateBack()) steps++;
  expect(steps).toBe(NAVIGATION_HISTORY_LIMIT - 1);
  expect(history.getSnapshot().current).toEqual(chat(5));

  expect(history.capture(chat(999))).toBe(true);
  expect(history.getSnapshot()).toMatchObject({ canNavigateBack: true, canNavigateForward: false });
});

test('replacing a route merges it with equal neighbours', () => {
  const history = visit(1, 2, 1);
  history.navigateBack();
  // Conversation 2 was deleted, and the app shows the first one instead.
  history.replaceCurrent(chat(1));
  // [1, 2, 1] becomes [1, 1, 1], and both neighbours merge into the one route left.
  expect(history.getSnapshot()).toEqual({ current: chat(1), canNavigateBack: false, canNavigateForward: false });
});

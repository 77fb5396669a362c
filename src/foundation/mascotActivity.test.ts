/*
 * Checks how previews are shortened and that a refresh follows turn order rather than registration
 * order.
 */
import { expect, test, vi } from 'vitest';
import {
  activityDetailPreview,
  activityReporters,
  activityTitlePreview,
  nextActivityOrder,
  refreshMascotActivity,
} from './mascotActivity';

test('a long title keeps its beginning, and a long detail its end', () => {
  // The URL is dropped, then nine code points and the ellipsis make ten: "Fix the " is eight, one
  // emoji the ninth.
  expect(activityTitlePreview('# Fix https://example.com/x the 🙂🙂🙂🙂 build', 10)).toBe('Fix the 🙂…');
  expect(activityTitlePreview('🙂'.repeat(11), 10)).toBe(`${'🙂'.repeat(9)}…`);
  expect(activityTitlePreview('🙂'.repeat(10), 10)).toBe('🙂'.repeat(10));
  expect(activityDetailPreview('one two three', 10)).toBe('…two three');
  expect(activityDetailPreview('one  **two**', 128)).toBe('one **two**');
});

test('a refresh reports the oldest turn first', () => {
  const heard: string[] = [];
  const [first, second] = [nextActivityOrder(), nextActivityOrder()];
  const reporter = (turnId: string, order: number) => ({ order, turnId, refresh: vi.fn(() => heard.push(turnId)) });
  // The later turn goes in first, so plain map order would fail.
  activityReporters.set('b', reporter('later', second)).set('a', reporter('earlier', first));
  refreshMascotActivity();
  // The map is shared module state, so it is emptied before the assertion can throw.
  activityReporters.clear();
  expect(heard).toEqual(['earlier', 'later']);
});

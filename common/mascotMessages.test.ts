/*
 * Checks the parsers of the mascot's messages with values at their limits and just past them. The
 * refusal cases start from a valid message and break one rule, so that null can be traced to that
 * rule.
 */
import { expect, test } from 'vitest';
import {
  isDesktopZibboSize,
  parseDesktopZibboActivityState,
  parseDesktopZibboActivityUpdate,
  parseDesktopZibboLayout,
  parseDesktopZibboQuickAsk,
} from './mascotMessages';

/**
 * The title is 72 code points but 144 UTF-16 units long, so it passes only while the limit counts
 * code points.
 */
const PRESENTATION = {
  mode: 'chat',
  conversationId: 'c1',
  title: '🐦'.repeat(72),
  detail: null,
  indicator: 'busy',
  status: 'searching',
};

test('unknown fields are removed from a valid activity', () => {
  const update = { activity: 'executing', turnId: 't1', presentation: PRESENTATION };
  const state = { ...update, locale: 'de', revision: 3, updatedAt: 1 };
  expect(parseDesktopZibboActivityState({ ...state, secret: 1 })).toEqual(state);
});

// "paused" is a status of the work mode, and the presentation here is a chat.
test.each([
  ['a title that is too long', { presentation: { ...PRESENTATION, title: 'x'.repeat(73) } }],
  ['a title with white space at its end', { presentation: { ...PRESENTATION, title: 'x ' } }],
  ['a title with an invisible character', { presentation: { ...PRESENTATION, title: '\u200bx' } }],
  ['a status of the other mode', { presentation: { ...PRESENTATION, status: 'paused' } }],
  ['a turn id while nothing happens', { activity: 'ready', presentation: null }],
  ['a missing turn id', { turnId: undefined }],
])('%s is refused', (_what, change) => {
  const update = { activity: 'thinking', turnId: 't1', presentation: PRESENTATION, ...change };
  expect(parseDesktopZibboActivityUpdate(update)).toBeNull();
});

// Outer white space is trimmed before the checks, which is why a single space ends up empty and is
// refused. The joiner inside an emoji stays.
test.each([
  ['\r\n hi \r\n', 'hi'],
  ['two\r\nlines\t!', 'two\nlines\t!'],
  ['👩\u200d💻', '👩\u200d💻'],
  ['a\u200bb', null],
  ['a\u0000b', null],
  [' ', null],
  ['x'.repeat(801), null],
])('the question %j becomes %j', (text, question) => {
  expect(parseDesktopZibboQuickAsk({ text })).toEqual(question && { text: question });
});

// 170 is 10 above the smallest size, which is no multiple of the step of 20.
test('sizes between two steps are valid only in a layout', () => {
  expect([160, 170, 240, 260].map(isDesktopZibboSize)).toEqual([true, false, true, false]);
  const layout = { petOffsetX: 0, petSize: 170, revision: 0 };
  expect(parseDesktopZibboLayout(layout)).toEqual(layout);
});

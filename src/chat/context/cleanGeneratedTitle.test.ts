/*
 * Checks the titles that cleanGeneratedTitle extracts from sample replies.
 */
import { expect, test } from 'vitest';
import { cleanGeneratedTitle } from './cleanGeneratedTitle';

// Curly quotes stay because they aren't among the QUOTE_PAIRS, and a reply whose thoughts never
// end gives an empty title.
test.each([
  ['"Trip to Tokyo"', 'Trip to Tokyo'],
  ['\n  「東京旅行」\nmore', '東京旅行'],
  ['Title: "Trip to Tokyo".', '"Trip to Tokyo"'],
  ['标题：东京旅行计划。', '东京旅行计划'],
  ['## **Trip** to `Tokyo`!', 'Trip to Tokyo'],
  ['“Trip”', '“Trip”'],
  ['x'.repeat(60), `${'x'.repeat(50)}…`],
  ['"', '"'],
  ['**', ''],
  ['<think>A trip\n</think>\nTrip to Tokyo', 'Trip to Tokyo'],
  ['<think>\nThe user', ''],
])('%s becomes %s', (answer, title) => {
  expect(cleanGeneratedTitle(answer)).toBe(title);
});

/*
 * Tests the limits of two text helpers: what remains of a file name, and how much of a quote a
 * card shows.
 */
import { expect, test } from 'vitest';
import { sanitizeFileNamePart } from './sanitizeFileNamePart';
import { shownSnippet } from './shownSnippet';

test.each([
  { rule: 'contains no forbidden characters', text: 'GPT / 5\t"x"', name: 'GPT-5x' },
  { rule: 'is never empty', text: '///', name: 'snippet' },
  { rule: 'ends with a whole character', text: `${'a'.repeat(79)}😀`, name: 'a'.repeat(79) },
])('a file name $rule', ({ text, name }) => {
  expect(sanitizeFileNamePart(text)).toBe(name);
});

test('a card shows the beginning of a long excerpt, and never ends with half a character', () => {
  // The leading space is trimmed before the cut and doesn't count towards the 2000.
  expect(shownSnippet(` ${'a'.repeat(2001)}`, 'quote')).toHaveLength(2000);
  expect(shownSnippet(`${'a'.repeat(1999)}😀`, 'quote')).toBe('a'.repeat(1999));
  expect(shownSnippet(' ', 'quote')).toBe('quote');
});

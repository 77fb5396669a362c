import { expect, test } from 'vitest';
import { sanitizeFileNamePart } from './sanitizeFileNamePart';
import { shownSnippet } from './shownSnippet';

test.each([
  { rule: 'loses what no file name may hold', text: 'GPT / 5\t"x"', name: 'GPT-5x' },
  { rule: 'has a name when nothing is left', text: '///', name: 'snippet' },
  { rule: 'ends with a whole character', text: `${'a'.repeat(79)}😀`, name: 'a'.repeat(79) },
])('a file name $rule', ({ text, name }) => {
  expect(sanitizeFileNamePart(text)).toBe(name);
});

test('a card shows the beginning of a long excerpt, without half a character at its end', () => {
  expect(shownSnippet(` ${'a'.repeat(2001)}`, 'quote')).toHaveLength(2000);
  expect(shownSnippet(`${'a'.repeat(1999)}😀`, 'quote')).toBe('a'.repeat(1999));
  expect(shownSnippet(' ', 'quote')).toBe('quote');
});

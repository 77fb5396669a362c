/*
 * Checks that selecting rendered Markdown and converting the selection back gives the source text
 * again. Each case goes through `copied`, which renders into the page body, selects the result
 * with the browser's own selection and returns the Markdown for it. The cases use the same
 * notation that the conversion writes, such as `-` for list items, because the comparison is
 * exact.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { loadMathTypesetter } from './mathTypesetter';
import { renderMarkdown } from './renderMarkdown';
import { selectionToMarkdown } from './selectionToMarkdown';

// `renderMarkdown` returns its HTML synchronously, so the typesetter has to be loaded before the
// case with formulas runs.
beforeAll(() => loadMathTypesetter());
afterEach(() => document.body.replaceChildren());

/**
 * `first` is an index among the child nodes of the body, where the line breaks between blocks
 * count as well. In a text of three blocks the nodes are block, break, block, break, block, so 2
 * starts at the second block.
 */
function copied(markdown: string, first = 0): string {
  document.body.innerHTML = renderMarkdown(markdown, { richLinks: true });
  const selection = window.getSelection();
  selection?.selectAllChildren(document.body);
  if (first) selection?.setBaseAndExtent(document.body, first, document.body, document.body.childNodes.length);
  return selectionToMarkdown(selection);
}

test.each([
  'Some **bold**, *slanted* and ~~deleted~~ words with `code`.',
  '## A title\n\nA paragraph with [a link](https://a.b/c).',
  '> A quote\n> on two lines',
  '```ts\nconst a = 1;\n\nconst b = 2;\n```',
  'The area is $\\pi r^2$, or\n\n$$\n\\int_0^1 x\n$$\n\nas it were.',
  '| a | b |\n| --- | --- |\n| 1 | 2 |',
  '- one\n- two',
])('%j can be copied as it was written', (markdown) => {
  expect(copied(markdown)).toBe(markdown);
});

test('copies a part, and nothing without a selection', () => {
  expect(copied('# One\n\nTwo\n\nThree', 2)).toBe('Two\n\nThree');
  // Collapsing leaves a selection object that contains nothing, which is a different case from
  // `null` below.
  window.getSelection()?.collapse(document.body);
  expect(selectionToMarkdown(window.getSelection())).toBe('');
  expect(selectionToMarkdown(null)).toBe('');
});

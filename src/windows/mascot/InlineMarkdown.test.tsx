/*
 * Compares the HTML of single lines with the expected one: closed markers become tags, while an
 * unclosed marker, underscores inside a name and asterisks between numbers stay as typed.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { InlineMarkdown } from './InlineMarkdown';

test.each([
  { text: 'a **b** and __c__', html: 'a <strong>b</strong> and <strong>c</strong>' },
  { text: '`d_e_f` *g* _h_ ~~i~~', html: '<code>d_e_f</code> <em>g</em> <em>h</em> <s>i</s>' },
  { text: 'still **open', html: 'still **open' },
  { text: 'set my_own_name to 2 * 3 * 4', html: 'set my_own_name to 2 * 3 * 4' },
])('$text', async ({ text, html }) => {
  const { container } = await render(<InlineMarkdown text={text} />);
  expect(container.innerHTML).toBe(html);
});

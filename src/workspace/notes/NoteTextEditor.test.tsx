import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoteTextEditor } from './NoteTextEditor';

test('marks show only in the line that is written in, and stay in the text', async () => {
  const text = '## Plan\n\nBuy **two** `apples`\n\n```js\nlet a;\n```';
  const onChange = vi.fn();
  await render(<NoteTextEditor text={text} onChange={onChange} onEscape={vi.fn()} />);
  const shownText = () => page.getByRole('textbox').element().textContent;
  expect(shownText()).toBe('PlanBuy two apples```jslet a;```');

  await page.getByText('two').click();
  await expect.poll(shownText).toBe('PlanBuy **two** `apples````jslet a;```');
  await page.getByText('Plan').click();
  await expect.poll(shownText).toBe('## PlanBuy two apples```jslet a;```');
  expect(onChange).not.toHaveBeenCalled();
});

import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoteTextEditor } from './NoteTextEditor';

test('Markdown marks are only visible in the line with the caret, and stay in the text', async () => {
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

test.each([
  ['Enter after a task begins another task', '- [x] milk', '{Enter}bread', '- [x] milk\n- [ ] bread'],
  ['an empty item ends the list', '- milk', '{Enter}{Enter}done', '- milk\ndone'],
  ['Tab moves an item below the one above', '1. a\n2. b', '{Tab}{Enter}c', '1. a\n    1. b\n    2. c'],
  ['Tab does not move the first item', '- a', '{Tab}b', '- ab'],
  ['Shift+Tab moves a nested item out', '- a\n    - b', '{Shift>}{Tab}{/Shift}c', '- a\n- bc'],
  ['Backspace makes an item plain text', '- a\n    - [ ] ', '{Backspace}b', '- a\nb'],
  ['Enter in a quote continues it', '> a', '{Enter}b', '> a\n> b'],
])('%s', async (_rule, text, keys, written) => {
  const onChange = vi.fn();
  await render(<NoteTextEditor text={text} onChange={onChange} onEscape={vi.fn()} />);
  await page.getByRole('textbox').click();
  await userEvent.keyboard(`{Control>}{End}{/Control}${keys}`);
  expect(onChange).toHaveBeenLastCalledWith(written);
});

test('a task is toggled with its checkbox, even while the caret is in another line', async () => {
  const onChange = vi.fn();
  await render(<NoteTextEditor text={'- [ ] milk\n1. [x] bread\nend'} onChange={onChange} onEscape={vi.fn()} />);
  await page.getByText('end').click();
  await page.getByRole('checkbox', { name: 'milk' }).click();
  await userEvent.keyboard('!');
  expect(onChange).toHaveBeenLastCalledWith('- [x] milk\n1. [x] bread\nend!');
  await page.getByRole('checkbox', { name: 'bread' }).click();
  expect(onChange).toHaveBeenLastCalledWith('- [x] milk\n1. [ ] bread\nend!');
});

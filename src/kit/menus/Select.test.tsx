/*
 * Checks where the focus lands when the list of a `Select` is used by keyboard, starting from a
 * chosen option that is neither first nor last.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { Select } from './Select';

const OPTIONS = ['One', 'Two', 'Three', 'Four'].map((label) => ({ value: label, label }));

function Example() {
  const [value, setValue] = useState('Three');
  return <Select ariaLabel="Number" options={OPTIONS} value={value} onChange={setValue} />;
}

test('the arrow keys start at the chosen option, whether the list was opened by a click or a key', async () => {
  const screen = await render(<Example />);
  const trigger = screen.getByRole('combobox');
  const option = (name: string) => screen.getByRole('option', { name });

  await trigger.click();
  // Goes to "Three", the chosen option, not past it. The next press moves on to "Four".
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(option('Three')).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await option('Four').click();
  await expect.element(trigger).toHaveFocus();

  // Escape returns the focus to the control, so the next key of the loop opens the list anew.
  for (const key of ['{ArrowUp}', '{ArrowDown}', '{Enter}']) {
    await userEvent.keyboard(key);
    await expect.element(option('Four')).toHaveFocus();
    await userEvent.keyboard('{Escape}');
  }
});

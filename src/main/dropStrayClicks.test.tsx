import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { dropStrayClicks } from './dropStrayClicks';

const pin = vi.fn();

function NewNote() {
  const [isOpen, setIsOpen] = useState(false);
  const [name, press] = isOpen ? ['Pin', pin] : ['New', () => setIsOpen(true)];
  return (
    <button key={name} type="button" onClick={press}>
      {name}
    </button>
  );
}

test('the second half of a double click is ignored if another button has replaced the first one', async () => {
  dropStrayClicks();
  await render(<NewNote />);
  await page.getByRole('button', { name: 'New' }).dblClick();
  await expect.element(page.getByRole('button', { name: 'Pin' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Pin' })).not.toHaveFocus();
  expect(pin).not.toHaveBeenCalled();

  await page.getByRole('button', { name: 'Pin' }).dblClick();
  expect(pin).toHaveBeenCalledTimes(2);
});

import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { copyPlainText } from './copyPlainText';

test('selected text is copied without its colours, and text fields still work', async () => {
  copyPlainText();
  const copied: DataTransfer['types'][] = [];
  window.addEventListener('copy', ({ clipboardData }) => copied.push(clipboardData?.types ?? []));
  const screen = await render(
    <div style={{ background: 'black' }}>
      Good morning
      <textarea />
    </div>,
  );
  await userEvent.tripleClick(screen.getByText('Good morning'), { position: { x: 5, y: 5 } });
  await userEvent.copy();
  await userEvent.click(screen.getByRole('textbox'));
  await userEvent.paste();
  expect(copied).toEqual([['text/plain']]);
  await expect.element(screen.getByRole('textbox')).toHaveValue('Good morning');
  await userEvent.keyboard('{Control>}a{/Control}');
  await userEvent.cut();
  await userEvent.paste();
  await expect.element(screen.getByRole('textbox')).toHaveValue('Good morning');
});

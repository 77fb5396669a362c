/*
 * Presses Enter in a bubble whose bridge reports a failure, and checks that the error appears, the
 * focus stays and the parent isn't told of a success.
 */
import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MascotBubble } from './MascotBubble';

test('if a question cannot be sent, the field keeps the focus and the bubble shows an error', async () => {
  const sendQuickAsk = vi.fn(async () => ({ success: false }));
  vi.stubGlobal('desktopZibboAPI', { sendQuickAsk });
  const field = createRef<HTMLTextAreaElement>();
  const onSent = vi.fn();
  const { getByRole } = await render(
    <MascotBubble
      text={' Wh\u200by?\ufeff '}
      field={field}
      onTextChange={() => {}}
      onDismiss={() => {}}
      onSent={onSent}
    />,
  );
  field.current?.focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(getByRole('alert')).toBeVisible();
  // The text has outer spaces, a zero-width space and a byte order mark, none of which may reach
  // the bridge.
  expect(sendQuickAsk).toHaveBeenCalledWith({ text: 'Why?' });
  expect(document.activeElement).toBe(field.current);
  expect(onSent).not.toHaveBeenCalled();
});

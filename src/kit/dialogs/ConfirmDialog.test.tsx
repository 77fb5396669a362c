import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { ConfirmDialog } from './ConfirmDialog';

function Example({ busy = false, onCancel }: { busy?: boolean; onCancel: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        Open
      </button>
      <ConfirmDialog
        isOpen={isOpen}
        busy={busy}
        title="Sign Out"
        message="Are you sure?"
        confirmLabel="Yes"
        cancelLabel="No"
        onConfirm={() => setIsOpen(false)}
        onCancel={() => {
          onCancel();
          setIsOpen(false);
        }}
      />
    </>
  );
}

test('a dialog keeps the focus inside until it closes, then restores it', async () => {
  const onCancel = vi.fn();
  const screen = await render(<Example onCancel={onCancel} />);
  await screen.getByRole('button', { name: 'Open' }).click();

  const confirm = screen.getByRole('button', { name: 'Yes' });
  const cancel = screen.getByRole('button', { name: 'No' });
  await expect.element(confirm).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(cancel).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(confirm).toHaveFocus();
  // As after Enter in a field: the keyboard's place stays where it was.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(cancel).toHaveFocus();

  await userEvent.click(screen.getByRole('presentation'), { position: { x: 4, y: 4 } });
  expect(onCancel).toHaveBeenCalledOnce();
  await expect.element(screen.getByRole('button', { name: 'Open' })).toHaveFocus();
});

test('a busy dialog ignores Escape and presses on the backdrop', async () => {
  const onCancel = vi.fn();
  const screen = await render(<Example busy onCancel={onCancel} />);
  await screen.getByRole('button', { name: 'Open' }).click();
  await userEvent.keyboard('{Escape}');
  await userEvent.click(screen.getByRole('presentation'), { position: { x: 4, y: 4 } });
  expect(onCancel).not.toHaveBeenCalled();
  await expect.element(screen.getByRole('dialog', { name: 'Sign Out' })).toBeVisible();
});

test('holding the key that opened a dialog does not confirm it', async () => {
  const screen = await render(<Example onCancel={vi.fn()} />);
  (screen.getByRole('button', { name: 'Open' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter>3/}');
  await expect.element(screen.getByRole('dialog', { name: 'Sign Out' })).toBeVisible();
});

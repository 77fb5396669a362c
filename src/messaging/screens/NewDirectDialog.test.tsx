/*
 * Renders the dialog with a createDirect that stays pending until the test answers it. That makes
 * it possible to cancel first and let the answer come late, and then to go through the same steps
 * without cancelling. The dialog is mounted directly, so it stays on the page although the store
 * says it is closed.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useAppAreaStore } from '../../places/appAreaStore';
import { useImStore } from '../imStore';
import { openDialog, useMessagesScreen } from './messagesScreen';
import { NewDirectDialog } from './NewDirectDialog';

test('a conversation opens when it is there, unless the user has given up waiting for it', async () => {
  let answer: (id: string) => void = () => {};
  const createDirect = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        answer = resolve;
      }),
  );
  useImStore.setState({ createDirect });
  const screen = await render(<NewDirectDialog />);
  const start = async () => {
    openDialog('direct');
    await screen.getByRole('textbox').fill('noor');
    await screen.getByRole('button', { name: 'Start' }).click();
  };
  const place = () => useAppAreaStore.getState().messagesLocation;
  const before = place();
  await start();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  answer('late');
  // Waits until the late answer has been taken in. Otherwise the next check could pass simply
  // because nothing had happened yet.
  await expect.element(screen.getByRole('button', { name: 'Start' })).not.toHaveAttribute('aria-busy');
  expect(place()).toBe(before);

  await start();
  answer('c1');
  // The location changes only after the awaited promise has been handled, so it has to be polled.
  await vi.waitFor(() => expect(place()).toEqual({ kind: 'thread', conversationId: 'c1' }));
  expect(useMessagesScreen.getState().dialog).toBeNull();
});

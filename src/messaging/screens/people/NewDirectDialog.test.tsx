/*
 * Checks that a direct conversation opens when its creation ends, but not after the user has
 * cancelled the dialog.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useAppAreaStore } from '../../../places/appAreaStore';
import { useImStore } from '../../imStore';
import { openDialog, useMessagesScreen } from '../messagesScreen';
import { NewDirectDialog } from './NewDirectDialog';

/**
 * Mounts the dialog from the store's state, so closing it really unmounts it.
 */
const Dialogs = () => useMessagesScreen(({ dialog }) => dialog === 'direct') && <NewDirectDialog />;

test('a new conversation opens once it is created, unless the user has cancelled', async () => {
  let answer: (id: string) => void = () => {};
  const createDirect = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        // Each call replaces `answer`, so it settles the latest request.
        answer = resolve;
      }),
  );
  useImStore.setState({ createDirect });
  const screen = await render(<Dialogs />);
  const start = async () => {
    openDialog('direct');
    await screen.getByRole('textbox').fill('noor');
    await screen.getByRole('button', { name: 'Start' }).click();
  };
  const place = () => useAppAreaStore.getState().messagesLocation;
  const before = place();
  await start();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // Answers the cancelled request, which must not change the place even though the dialog is
  // opened again afterwards.
  answer('late');

  await start();
  expect(place()).toBe(before);
  answer('c1');
  await vi.waitFor(() => expect(place()).toEqual({ kind: 'thread', conversationId: 'c1' }));
  expect(useMessagesScreen.getState().dialog).toBeNull();
});

/*
 * Drives the group dialog in a browser, with the store's lookup and creation functions replaced by
 * stubs. The stubs collect the resolvers of their promises, so that a test decides when an answer
 * arrives and can act while a request is still pending. The stores are shared by the whole module,
 * and each test sets just the parts of them that it needs.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../theme/global.css';
import { useToastStore } from '../../../foundation/toastStore';
import { imScopeOf } from '../../client/imInstallation';
import { imGroupCommandStore } from '../../durable/imGroupCommandStore';
import { useImStore } from '../../imStore';
import type { ImActor } from '../../wire/actors';
import { openDialog, useMessagesScreen } from '../messagesScreen';
import { NewGroupDialog } from './NewGroupDialog';

/**
 * Follows the screen state, so closing the dialog unmounts it and opening it again starts with
 * fresh state. The last test needs this, since it creates two Groups in a row.
 */
const Dialogs = () => useMessagesScreen(({ dialog }) => dialog === 'group') && <NewGroupDialog />;

test('people who are looked up at the same time are all added, and a click outside keeps the dialog open', async () => {
  // The resolvers are kept instead of called, so that both lookups are pending at once when the
  // loop below answers them.
  const answers: (() => void)[] = [];
  const resolveGroupParticipant = (handle: string) =>
    new Promise<ImActor>((resolve) => {
      const actor = {
        id: handle,
        kind: 'user',
        display_name: handle,
        handle,
        avatar_url: null,
        is_you: false,
      } as const;
      answers.push(() => resolve(actor));
    });
  useImStore.setState({ resolveGroupParticipant });
  openDialog('group');
  const { getByRole } = await render(<NewGroupDialog />);
  for (const handle of ['ann', 'bob']) {
    await getByRole('textbox').fill(handle);
    await userEvent.keyboard('{Enter}');
  }
  for (const answer of answers) answer();
  // The label of a remove button ends with a colon and the name, so this finds the chosen person
  // whatever words come before.
  const chosen = (name: string) => getByRole('button', { name: `: ${name}` });
  await expect.element(chosen('ann')).toBeVisible();
  await expect.element(chosen('bob')).toBeVisible();

  // A click goes to the centre of an element by default. The offset moves it near the top left
  // corner of the backdrop instead.
  await page.elementLocator(document.querySelector('.qv-backdrop') as Element).click({ position: { x: 5, y: 5 } });
  expect(useMessagesScreen.getState().dialog).toBe('group');
  await getByRole('button', { name: 'Cancel' }).click();
  expect(useMessagesScreen.getState().dialog).toBeNull();
});

test('Enter chooses a known person, unless it completes an IME composition', async () => {
  const peer = { id: 'k', kind: 'user', display_name: 'Kim', handle: 'kim', avatar_url: null, is_you: false };
  useImStore.setState({ conversations: { c1: { kind: 'direct', peer } as never } });
  const { getByRole } = await render(<NewGroupDialog />);
  const field = getByRole('textbox');
  await field.fill('kim');
  const person = getByRole('button', { name: '@kim' });
  await expect.element(person).toHaveAttribute('aria-pressed', 'false');
  // This Enter must be ignored. If it chose Kim, the real Enter after it would remove him again
  // and the last check would find "false", so that single check covers both key presses.
  field.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }));
  await userEvent.keyboard('{Enter}');
  await expect.element(person).toHaveAttribute('aria-pressed', 'true');
});

test('a Group that will be created later is announced, and can be cancelled', async () => {
  const scope = imScopeOf('me');
  // The stages below are judged by this count: 1 while a Group is still to be created, 0 once it
  // has been given up.
  const kept = async () => (await imGroupCommandStore.list(scope)).length;
  const answers: (() => void)[] = [];
  // Stores the command first and then stays pending until the test answers with null, which the
  // dialog takes as "there is no conversation yet".
  async function createGroup(title: string, memberHandles: string[]) {
    const command = { id: title, scope, idempotencyKey: 'k', createdAt: '2026-03-01T09:00:00Z' };
    await imGroupCommandStore.ensure({ ...command, kind: 'create', title, memberHandles });
    return new Promise<null>((resolve) => answers.push(() => resolve(null)));
  }
  const peer = { id: 'k', kind: 'user', display_name: 'Kim', handle: 'kim', avatar_url: null, is_you: false };
  const conversations = { c1: { kind: 'direct', peer } as never };
  useImStore.setState({ conversations, ownerId: 'me', createGroup });
  const { getByRole } = await render(<Dialogs />);
  async function create(title: string) {
    openDialog('group');
    await getByRole('button', { name: '@kim' }).click();
    await getByRole('button', { name: 'Next' }).click();
    await getByRole('textbox').fill(title);
    await userEvent.keyboard('{Enter}');
    // Expects exactly 1, so the store has to be empty before each call. That is why the first
    // Group is cancelled before the second is created.
    await vi.waitFor(async () => expect(await kept()).toBe(1));
  }

  await create('Bakers');
  // Answers null while the command is still stored. The dialog then has to close without dropping
  // it, and the toast has to offer the way to cancel.
  answers.pop()?.();
  await vi.waitFor(() => expect(useMessagesScreen.getState().dialog).toBeNull());
  expect(await kept()).toBe(1);
  useToastStore.getState().toast?.action?.onClick();
  await vi.waitFor(async () => expect(await kept()).toBe(0));

  await create('Cooks');
  // Editing the name while the creation is pending gives up "Cooks", so the count returns to 0
  // before any answer has come.
  await getByRole('textbox').fill('Chefs');
  await vi.waitFor(async () => expect(await kept()).toBe(0));
  // The late answer belongs to a name that is no longer wanted. It must not close the dialog, and
  // the new name can be submitted.
  answers.pop()?.();
  await expect.element(getByRole('button', { name: 'Create group' })).toBeEnabled();
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(async () => expect(await kept()).toBe(1));
  await getByRole('button', { name: 'Cancel' }).click();
  await vi.waitFor(async () => expect(await kept()).toBe(0));
});

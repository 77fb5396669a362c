/*
 * Runs the group dialog in a real browser against stubbed store data. The first test keeps two
 * lookups open at once and checks that both people end up chosen, and then which ways of closing
 * the dialog work. The second finds a person through an existing direct conversation and chooses
 * them from the keyboard.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useImStore } from '../imStore';
import type { ImActor } from '../wire/actors';
import { openDialog, useMessagesScreen } from './messagesScreen';
import { NewGroupDialog } from './NewGroupDialog';

test('nobody is lost who was looked up for a Group, whatever comes meanwhile', async () => {
  // Collects one resolver per lookup, so that neither is answered before both have been started.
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
  // Matches the end of the label on a chosen person's remove button, which joins a text and the
  // name with a colon.
  const chosen = (name: string) => getByRole('button', { name: `: ${name}` });
  await expect.element(chosen('ann')).toBeVisible();
  await expect.element(chosen('bob')).toBeVisible();

  // A click near the corner of the backdrop must leave the dialog open, as it holds what was
  // entered. Escape, pressed next, does close it.
  await page.elementLocator(document.querySelector('.qv-backdrop') as Element).click({ position: { x: 5, y: 5 } });
  expect(useMessagesScreen.getState().dialog).toBe('group');
  await userEvent.keyboard('{Escape}');
  expect(useMessagesScreen.getState().dialog).toBeNull();
});

test('a known person is chosen with Enter, though not with the one that ends the typing of a word', async () => {
  const peer = { id: 'k', kind: 'user', display_name: 'Kim', handle: 'kim', avatar_url: null, is_you: false };
  // The peer of a stored direct conversation is what makes Kim a known person here.
  useImStore.setState({ conversations: { c1: { kind: 'direct', peer } as never } });
  const { getByRole } = await render(<NewGroupDialog />);
  const field = getByRole('textbox');
  await field.fill('kim');
  const person = getByRole('button', { name: '@kim' });
  await expect.element(person).toHaveAttribute('aria-pressed', 'false');
  // If this composing Enter did toggle the person, the real one after it would toggle them back,
  // and the final check would find 'false'.
  field.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }));
  await userEvent.keyboard('{Enter}');
  await expect.element(person).toHaveAttribute('aria-pressed', 'true');
});

import { expect, test } from 'vitest';
import { startApp } from './app';
import { signIn, signUp } from './signIn';

// Every change of the account starts the app again, six times in all.
test('a newcomer signs up into an empty workspace, leaves, and comes back by password and through the browser', async () => {
  const app = await startApp();
  const signOut = async () => {
    await app.page.getByRole('button', { name: 'Mara Lindqvist' }).click();
    await app.page.getByRole('menuitem', { name: 'Sign Out' }).click();
    await app.page.getByRole('button', { name: 'Sign Out' }).click();
    await app.relaunched();
  };

  await signUp(app);
  await app.page.getByText('No conversations yet').waitFor();
  await signOut();
  await signIn(app);
  await signOut();

  await app.page.getByRole('button', { name: 'GitHub' }).click();
  await expect.poll(app.openedLinks).toHaveLength(1);
  const handoff = new URLSearchParams(new URL(app.openedLinks()[0] ?? '').hash.slice(1));
  expect(handoff.get('provider')).toBe('github');
  const id = handoff.get('id') ?? '';
  app.cloud.scanQr(id);
  await app.page.getByText('Confirm this sign-in in your browser.').waitFor();
  app.cloud.approveQr(id, 'mara@example.com');
  await app.relaunched();
  await app.page.getByRole('button', { name: 'Mara Lindqvist' }).waitFor();
}, 120_000);

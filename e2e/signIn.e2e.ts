import { spawnSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { text } from '../local-cloud/replyScript';
import { closePageBy, openSession, startApp } from './app';

// Every sign-in and sign-out restarts the app, five times in all.
test('a new user finds the same chats after signing in again, and another account does not', async () => {
  const app = await startApp();
  const press = (name: string) => app.page.getByRole('button', { name, exact: true }).click();
  async function submitForm(button: string) {
    await app.page.getByLabel('Email', { exact: true }).fill('mara@example.com');
    await app.page.getByLabel('Password', { exact: true }).fill('correct horse battery');
    await press('Show password');
    await closePageBy(press(button));
    await app.relaunched();
  }
  async function signOut() {
    await press('Mara Lindqvist');
    await app.page.getByRole('menuitem', { name: 'Sign Out' }).click();
    await closePageBy(press('Sign Out'));
    await app.relaunched();
  }

  await press('Create an account');
  await press('Continue with email');
  await app.page.getByLabel('Name').fill('Mara Lindqvist');
  await submitForm('Create Account');
  await app.page.getByText('No conversations yet').waitFor();
  app.cloud.reply([text('Raclette does.')]);
  await app.page.getByRole('textbox').fill('Which cheese melts?');
  await app.page.keyboard.press('Enter');
  await app.page.getByText('Raclette does.').waitFor();
  await signOut();
  await press('Continue with email');
  await submitForm('Sign In');
  await app.page.getByRole('button', { name: /^Which cheese/ }).click();
  await app.page.getByText('Raclette does.').waitFor();
  await signOut();
  // The browser saves the texts of fields, some of them with two bytes for each character.
  const password = [...'correct horse battery'].join('.?');
  expect(spawnSync('grep', ['-raEl', password, app.userDataFolder], { encoding: 'utf8' }).stdout).toBe('');

  await press('GitHub');
  await expect.poll(app.openedLinks).toHaveLength(1);
  const handoff = new URLSearchParams(new URL(app.openedLinks()[0] ?? '').hash.slice(1));
  expect(handoff.get('provider')).toBe('github');
  const id = handoff.get('id') ?? '';
  app.cloud.scanQr(id);
  await app.page.getByText('Confirm this sign-in in your browser.').waitFor();
  await openSession(app.cloud, 'ben@example.com');
  app.cloud.approveQr(id, 'ben@example.com');
  await app.relaunched();
  await app.page.getByRole('button', { name: 'ben' }).waitFor();
  await app.page.getByText('No conversations yet').waitFor();
});

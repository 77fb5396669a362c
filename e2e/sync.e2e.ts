import { expect, test } from 'vitest';
import { text } from '../local-cloud/replyScript';
import { type RunningApp, startApp } from './app';

const EMAIL = 'mara@example.com';

const conversationRow = ({ page }: RunningApp, title: string) => page.getByRole('button', { name: title, exact: true });

async function rename(app: RunningApp, from: string, to: string): Promise<void> {
  await conversationRow(app, from).first().hover();
  await app.page.getByRole('button', { name: 'More actions' }).first().click();
  await app.page.getByRole('menuitem', { name: 'Rename' }).click();
  await app.page.getByRole('textbox', { name: 'Rename conversation' }).fill(to);
  await app.page.keyboard.press('Enter');
  await conversationRow(app, to).first().waitFor();
}

test('a conversation syncs to another installation and back, including changes made offline', async () => {
  const laptop = await startApp({ signedInAs: EMAIL });
  const { cloud } = laptop;
  const { messages, conversations } = cloud.account(EMAIL);
  const titles = () => [...conversations.values()].map(({ title }) => title);
  cloud.reply([text('Raclette does.')]);
  await laptop.page.getByRole('textbox').fill('Which cheese melts?');
  await laptop.page.keyboard.press('Enter');
  await laptop.page.getByText('Raclette does.').waitFor();
  await expect.poll(() => messages.size).toBe(2);
  const title = String(titles()[0]);
  await conversationRow(laptop, title).first().waitFor();

  const desk = await startApp({ signedInAs: EMAIL, cloud });
  await conversationRow(desk, title).first().click();
  await desk.page.getByText('Raclette does.').waitFor();
  await rename(desk, title, 'Cheese');
  await expect.poll(titles).toEqual(['Cheese']);

  // The app syncs when its window becomes visible, which never happens without a display.
  await laptop.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await conversationRow(laptop, 'Cheese').first().waitFor();

  await laptop.page.context().setOffline(true);
  await rename(laptop, 'Cheese', 'Fondue');
  // The window shows the new title a moment before it is stored.
  const listStored = () => laptop.page.evaluate(() => window.desktopBridge?.invoke('db:conversations:list'));
  await expect.poll(listStored).toMatchObject({ data: [{ title: 'Fondue' }] });
  await laptop.stop('SIGKILL');
  expect(titles()).toEqual(['Cheese']);
  await startApp({ userDataFolder: laptop.userDataFolder, cloud });
  await expect.poll(titles).toEqual(['Fondue']);
});

import { test } from 'vitest';
import { text } from '../local-cloud/replyScript';
import { startApp } from './app';

test('a reply goes on while the user is elsewhere, and all that was said outlives a killed app', async () => {
  const app = await startApp({ signedInAs: 'mara@example.com' });
  const { page } = app;
  const file = { name: 'notes.txt', mimeType: 'text/plain', buffer: Buffer.from('Cheddar') };
  await page.locator('input[type=file]').setInputFiles(file);
  app.cloud.reply([text('Rac'), 1_000, text('lette does.')]);
  await page.getByRole('textbox').fill('Which cheese melts?');
  await page.keyboard.press('Enter');
  await page.getByText('Rac', { exact: true }).waitFor();

  const conversation = { name: /cheese melts/i };
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByRole('button', conversation).click();
  await page.getByRole('button', { name: 'Regenerate' }).waitFor();
  await app.stop('SIGKILL');

  const { page: restarted } = await startApp({ userDataFolder: app.userDataFolder, cloud: app.cloud });
  await restarted.getByRole('button', conversation).click();
  await restarted.getByText('Raclette does.').waitFor();
  await restarted.getByRole('button', { name: /notes\.txt/ }).waitFor();
});

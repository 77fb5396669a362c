import { expect, test } from 'vitest';
import { text } from '../local-cloud/replyScript';
import { startApp } from './app';

test('a link made right after a reply shows it, until the link is deleted', async () => {
  const { cloud, page } = await startApp({ signedInAs: 'mara@example.com' });
  cloud.reply([text('Two layers of wool.')]);
  await page.getByRole('textbox').fill('What do we wear?');
  await page.keyboard.press('Enter');
  await page.getByText('Two layers of wool.').waitFor();
  await page.getByRole('button', { name: 'Share' }).first().click();
  await page.getByRole('button', { name: 'Create public link' }).click();
  const link = await page.getByRole('dialog', { name: 'Link created' }).getByText('http').innerText();
  const readPage = () => fetch(link);
  expect(await (await readPage()).text()).toContain('Two layers of wool.');
  await page.keyboard.press('Escape');

  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent('quorvanel:open-settings', { detail: { page: 'data' } })),
  );
  await page.getByRole('button', { name: 'Manage' }).last().click();
  await page.getByRole('button', { name: 'Delete link' }).click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await page.getByText('no longer accessible').waitFor();
  expect((await readPage()).status).toBe(404);
});

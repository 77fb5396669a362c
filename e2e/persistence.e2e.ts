import { expect, test } from 'vitest';
import { text } from '../local-cloud/replyScript';
import { startApp } from './app';

test('replies continue in the background, and messages, files and drafts are still there after a restart', async () => {
  const app = await startApp({ signedInAs: 'mara@example.com' });
  const { page, cloud } = app;
  await page.getByRole('button', { name: 'Attach or configure' }).click();
  const picking = page.waitForEvent('filechooser');
  await page.getByRole('menuitem', { name: 'Add files' }).click();
  await (await picking).setFiles(['public/icon-192.png', 'e2e/README.md']);
  cloud.reply([text('Rac'), 1_000, text('lette does.')]);
  await page.getByRole('textbox').fill('Which cheese melts?');
  // Waits until the files are ready.
  await page.getByRole('button', { name: 'Send message' }).click();
  await page.getByText(/^Rac/).waitFor();
  const [received] = cloud.sentFiles('mara@example.com');
  expect(received).toEqual([
    expect.objectContaining({ file_name: 'icon-192.png', url: expect.stringMatching(/^data:image\/png;base64,iVBOR/) }),
    expect.objectContaining({ file_name: 'README.md', url: expect.stringMatching(/^data:text\/markdown;base64,/) }),
  ]);

  const conversation = { name: /^(?!More).*cheese melts/i };
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByRole('button', conversation).click();
  await page.getByRole('button', { name: 'Regenerate' }).waitFor();
  cloud.reply([text('Gru'), 600_000, text('yère.')]);
  await page.getByRole('textbox').fill('Which one else?');
  await page.getByRole('button', { name: 'Send message' }).click();
  await page.getByText('Gru', { exact: true }).waitFor();
  await app.stop('SIGKILL');

  const next = await startApp({ userDataFolder: app.userDataFolder, cloud: app.cloud });
  const { page: restarted } = next;
  await restarted.getByRole('button', conversation).click();
  await restarted.getByText('Raclette does.').waitFor();
  await restarted.getByText('Gruyère.').waitFor();
  await restarted.getByRole('button', { name: /README\.md/ }).waitFor();
  const picture = restarted.getByRole('img', { name: 'icon-192.png' });
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(192);

  await restarted.getByRole('textbox').fill('And in a fon');
  await next.stop();
  const { page: last } = await startApp({ userDataFolder: app.userDataFolder, cloud: app.cloud });
  await last.getByRole('button', conversation).click();
  await last.getByRole('textbox').getByText('And in a fon').waitFor();
});

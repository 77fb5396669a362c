/*
 * Asks two models at once, quits the app when one has finished and the other is in the middle of
 * its answer, and starts it again on the same user data folder. The second app must show both
 * answers, with the partial one marked as stopped.
 */
import { expect, test } from 'vitest';
import { text } from '../local-cloud/replyScript';
import { startApp } from './app';

/**
 * Ten minutes, used as a pause within a scripted reply, so that the answer is still unfinished
 * when the app quits.
 */
const FOREVER_MS = 600_000;

test('complete and partial answers of a committee are kept when the app quits', async () => {
  const app = await startApp({ signedInAs: 'mara@example.com' });
  const { cloud, page } = app;
  cloud.reply([text('Raclette.')], 'gpt-5.6-sol');
  // Looks in the first app unless another is passed, as after the restart.
  const column = (name: string, { page } = app) => page.getByRole('article', { name });
  const hasOneAnswer = () => column('GPT-5.6 Sol').getByText('Complete').waitFor();
  // The function holds this reply back until the other column is complete, which fixes the state
  // at the quit: one whole answer and one partial.
  cloud.reply([hasOneAnswer, text('Perhaps Gru'), FOREVER_MS], 'gemini-3.1-pro-preview');
  await page.getByRole('textbox').fill('/committee');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog', { name: 'Model Committee' }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('textbox').fill('Which cheese melts?');
  await page.keyboard.press('Enter');
  await column('Gemini 3.1 Pro').getByText('Perhaps Gru').waitFor();
  await app.stop();

  const again = await startApp({ userDataFolder: app.userDataFolder, cloud });
  await again.page.getByRole('navigation').getByText('Which cheese melts?').click();
  await column('GPT-5.6 Sol', again).getByText('Raclette.').waitFor();
  const cutOff = column('Gemini 3.1 Pro', again);
  await cutOff.getByText('Perhaps Gru').waitFor();
  expect(await cutOff.getByText('Stopped').count()).toBe(1);
  expect(await again.page.getByRole('button', { name: 'Committee Summary' }).count()).toBe(1);
});

/*
 * This test follows a user with an API key of her own, from entering it in the settings to
 * chatting, through a restart and a kill in the middle of an answer. A scripted server stands in
 * for the provider and records the requests, which shows the key and model in use. The app is
 * started three times with the same folder and cloud, so each run depends on what the one before
 * has saved. The redirect to the provider is set up on a page and has to be repeated after each
 * start.
 */
import { setTimeout } from 'node:timers/promises';
import { afterAll, expect, test } from 'vitest';
import { startProviderServer, text } from '../src/chat/providers/providerServer.testing';
import { startApp } from './app';
import { redirectToProvider } from './redirectToProvider';

const provider = await startProviderServer();
afterAll(() => provider.close());

test('a new user adds an API key and chats with a model of that provider', async () => {
  const app = await startApp({ signedInAs: 'mara@example.com' });
  const { page } = app;
  await redirectToProvider(page, provider);

  await page.getByRole('button', { name: 'mara' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Models & API keys' }).click();
  await page.getByRole('button', { name: 'Mistral' }).click();
  const keyField = page.getByRole('textbox', { name: 'API Key' });
  const save = page.getByRole('button', { name: 'Save & Verify' });
  await page.getByRole('textbox', { name: 'Custom Base URL' }).fill('http://127.0.0.1:8080/v1');

  // This one failure is scripted for the wrong key. The second attempt has no scripted answer and
  // gets the server's usual one, which lists a single model.
  provider.answer(401, { error: { message: 'Wrong key' } });
  await keyField.fill('wrong-key');
  await save.click();
  await page.getByText('Could not connect.').waitFor();

  await keyField.fill('right-key');
  await save.click();
  await page.getByText('Verified! Discovered 1 model from API.').waitFor();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: /GPT-5.6 Luna/ }).click();
  await page.getByRole('button', { name: 'My Models' }).click();
  await page.getByRole('button', { name: 'Scripted Model' }).click();
  await page.getByRole('textbox').fill('Hi there');
  await page.keyboard.press('Enter');
  await page.locator('[data-message-id]').getByText('Hello.').waitFor();
  // Other requests may have been made as well, so the streamed ones are searched for one that has
  // the right key and model.
  expect(provider.requests.filter(({ body }) => body.stream)).toContainEqual(
    expect.objectContaining({
      headers: expect.objectContaining({ authorization: 'Bearer right-key' }),
      body: expect.objectContaining({ model: 'scripted-model' }),
    }),
  );

  // The app also requests titles and memories.
  for (let request = 0; request < 5; request++) provider.answer(401, { error: { message: 'This key was revoked.' } });
  await page.getByRole('textbox').fill('Still there?');
  await page.getByRole('button', { name: 'Send message' }).click();
  await page.getByRole('button', { name: 'Show details' }).click();
  await page.getByText('This key was revoked.').waitFor();

  // The app is stopped normally here, so its settings must be complete on the next start: the
  // chosen model is shown without being picked again.
  await app.stop();
  const next = await startApp({ userDataFolder: app.userDataFolder, cloud: app.cloud });
  await redirectToProvider(next.page, provider);
  await next.page.getByRole('button', { name: /Scripted Model/ }).waitFor();
  // The output is read after the app has ended, so it covers the whole run in which the key was
  // entered and used.
  expect(app.output()).not.toContain('right-key');

  // Refusals that the app did not use up may still be waiting. They would be given to the next
  // question in place of the reply below.
  provider.clearScript();
  // The reply halts after half a sentence, so the app is killed while the answer is unfinished.
  provider.reply(text('Half a sen'), 60_000);
  await next.page.getByRole('textbox').fill('Tell me a story');
  await next.page.keyboard.press('Enter');
  await next.page.locator('[data-message-id]').getByText('Half a sen').waitFor();
  await setTimeout(4000); // the last moments before the kill may be lost
  await next.stop('SIGKILL');
  const { page: lastPage } = await startApp({ userDataFolder: app.userDataFolder, cloud: app.cloud });
  await redirectToProvider(lastPage, provider);
  // On a slow machine, the question is already the title when the app is killed.
  await lastPage.getByRole('button', { name: /^(New conversation|Tell me a story)$/ }).click();
  const reply = lastPage.locator('[data-message-id]').last();
  await reply.getByText('Half a sen').waitFor();
  // The saved part of the answer has to come back marked as stopped, not as still being generated.
  // It can then be replaced by a new one, which shows that the key still works after the kill.
  await reply.getByText('Generation stopped').waitFor();
  await reply.getByRole('button', { name: 'Regenerate', exact: true }).click();
  await reply.getByText('Hello.').waitFor();
});

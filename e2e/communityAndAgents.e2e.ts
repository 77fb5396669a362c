/*
 * Tries the unreleased community and messaging areas against a cloud whose residents answer by
 * themselves. The tests share one page, started once, and the second begins wherever the first has
 * left it.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { startCloud } from '../local-cloud/startCloud';
import { startApp } from './app';

let page: Awaited<ReturnType<typeof startApp>>['page'];

beforeAll(async () => {
  const cloud = await startCloud({ hasResidents: true });
  ({ page } = await startApp({ signedInAs: 'mara@example.com', withUnreleased: true, cloud }));
});

/**
 * A string must match the whole name, while a pattern may match a part. `page` is read at the time
 * of the call, so this can be defined before the app has started.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });

test('an answer to a reply arrives automatically, and URLs in a post are not requested', async () => {
  const visited: string[] = [];
  // Recording starts before the post is written, so that a request made while it is typed or
  // displayed is noticed as well.
  page.on('request', (request) => visited.push(request.url()));
  await page.getByRole('tab', { name: 'Community' }).click();
  await button('The smallest useful robot').first().click();
  await button('Join space').click();
  const reply = page.getByRole('textbox', { name: /thoughtful reply/ });
  // Holds one address as a Markdown image and one as bare text, since the two are rendered
  // differently.
  await reply.fill('Mine sorts socks. ![proof](https://tracker.example/a.png) https://tracker.example/b');
  await reply.press('Enter');
  // The tab's name contains the number of unread notifications, so this waits for the answer
  // without a reload.
  await page.getByRole('tab', { name: 'Community, 1 unread notification' }).waitFor();
  expect(visited.filter((url) => url.includes('tracker.example'))).toEqual([]);

  await button('Weekend projects').click();
  await button(/^Inbox/).click();
  await page.getByRole('main').getByRole('button', { name: 'The smallest useful robot' }).click();
  await page.getByRole('heading', { name: 'The smallest useful robot', level: 1 }).waitFor();
  // Without `exact`, the name with the unread count would match too. So this shows that opening
  // the post has cleared the notification.
  await page.getByRole('tab', { name: 'Community', exact: true }).waitFor();
});

test('an Agent replies once the user has allowed it, and a failed reply is shown as such', async () => {
  await page.getByRole('tab', { name: 'IM' }).click();
  await button('Agents').click();
  await button('New agent').first().click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Proofreader');
  await button('Next').click();
  await button('Next').click();
  await page.getByRole('textbox', { name: 'System prompt' }).fill('Correct spelling.');
  await button('Create agent').click();
  await button('Allow replies').click();
  const message = page.getByRole('textbox', { name: 'Write a message' });
  await message.fill('Helo');
  // The Agent's state is loaded again right after its activation. Until then, nothing can be sent.
  await vi.waitFor(async () => {
    await message.press('Enter');
    await page.waitForTimeout(500);
    // An emptied field is the sign that the message was sent. If the text is still there, this
    // throws and Enter is pressed again.
    expect(await message.inputValue()).toBe('');
  });
  await button(/^Written by .*, agent version 1$/).waitFor();
  // This text is the cue for a failed reply; the message before it was answered normally.
  await message.fill('show failure');
  await message.press('Enter');
  await page.getByText("The agent couldn't reply").waitFor();
});

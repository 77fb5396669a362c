/*
 * Two apps with separate folders share one cloud, so that one user can write to the other. The
 * sender is killed as soon as its own page shows the last message, without waiting for delivery,
 * and is then started again from the same folder. The recipient's list finally shows whether
 * anything was lost, doubled or reordered.
 */
import { expect, test } from 'vitest';
import { createFolder, startApp } from './app';

test('messages written right before the app is killed arrive once and in order', async () => {
  const userDataFolder = createFolder();
  const open = { withUnreleased: true, userDataFolder };
  const mara = await startApp({ ...open, signedInAs: 'mara@example.com' });
  const { cloud } = mara;
  const noor = await startApp({ signedInAs: 'noor@example.com', withUnreleased: true, cloud });
  // The recipient needs a saved handle first, because the sender finds her by it.
  await noor.page.getByRole('tab', { name: 'IM' }).click();
  await noor.page.getByRole('textbox', { name: 'Messages handle' }).fill('noor_b');
  await noor.page.getByRole('button', { name: 'Save handle' }).click();
  await noor.page.getByText('@noor_b').waitFor();

  await mara.page.getByRole('tab', { name: 'IM' }).click();
  await mara.page.keyboard.press('Control+Shift+M');
  await mara.page.getByRole('textbox', { name: 'Quorvanel handle' }).fill('@noor_b');
  await mara.page.keyboard.press('Enter');
  const message = mara.page.getByRole('textbox', { name: 'Write a message' });
  for (const text of ['one', 'two', 'three']) {
    await message.fill(text);
    await message.press('Enter');
  }
  await mara.page.getByRole('article', { name: 'three' }).waitFor();
  await mara.stop('SIGKILL');
  // No account is named this time: the session has to come from the folder, like any messages that
  // were not yet sent.
  await startApp({ ...open, cloud });

  await noor.page.getByRole('navigation', { name: 'Direct conversations' }).getByText('mara').click();
  const messages = noor.page.getByRole('log').getByRole('article');
  await messages.getByText('three').waitFor();
  // The whole list is compared, so a message that arrived twice or out of order fails here.
  expect(await messages.evaluateAll((items) => items.map((item) => item.ariaLabel))).toEqual([
    'mara: one',
    'mara: two',
    'mara: three',
  ]);
});

/*
 * Tests the life of a chat in one running app: copying code, stopping and regenerating a reply,
 * attaching a file, branching, and recovering from errors. A test first scripts the cloud's next
 * reply, then asks, then waits for what the page shows. The script has to come first, because the
 * request goes out as soon as Enter is pressed. The app is shared, and a new chat before each test
 * keeps earlier messages off the screen.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { cut, text } from '../local-cloud/replyScript';
import { fail } from '../local-cloud/startCloud';
import { createFolder, type RunningApp, startApp } from './app';

/**
 * A pause in a scripted reply that outlasts the test, so the reply ends only when it is stopped.
 */
const FOREVER_MS = 600_000;

let app: RunningApp;
beforeAll(async () => {
  app = await startApp({ signedInAs: 'mara@example.com' });
});
// `press` is declared further down, which works because this function runs only after the whole
// module has been evaluated.
beforeEach(() => press('New'));

/** If there are several, the last one belongs to the newest message. */
const press = (name: string) => app.page.getByRole('button', { name, exact: true }).last().click();
/**
 * Compares the whole text of an element, so "One, two" isn't found in "One, two, three".
 */
const see = (content: string) => app.page.getByRole('article').getByText(content, { exact: true }).waitFor();

async function ask(question: string) {
  await app.page.getByRole('textbox').fill(question);
  await app.page.keyboard.press('Enter');
}

test('the code of a reply is copied as the model wrote it', async () => {
  const { cloud, page } = app;
  // Contains what rendering or copying could change: an empty line, a tab, angle brackets, an
  // entity that must not be decoded, and spaces at the end of a line.
  const code = 'if (a < b && c) {\n\n\treturn "<b>&amp;</b>";  \n}';
  cloud.reply([text('Here:\n\n```js\n'), text(code), text('\n```\n\nThat is all.')]);
  await ask('Show me some code');
  await see('That is all.');
  await page.locator('pre').getByRole('button', { name: 'Copy' }).click();
  await page.getByRole('button', { name: 'Copied!' }).waitFor();
  // This revokes all permissions that aren't listed, and the page needs access to its cloud on this machine.
  await page.context().grantPermissions(['clipboard-read', 'local-network-access']);
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(code);
});

test('a reply can be stopped and regenerated, and is replaced only when the new one arrives', async () => {
  const { cloud, page } = app;
  cloud.reply([text('One, two'), FOREVER_MS]);
  await ask('Count');
  await see('One, two');
  await press('Stop generating');
  await see('Generation stopped');

  // This reply never sends a word. The old answer must therefore stay while the app waits, and
  // also after the user gives up.
  cloud.reply([FOREVER_MS]);
  await press('Regenerate');
  await page.getByRole('status', { name: 'Waiting for a response…' }).waitFor();
  await see('One, two');
  await press('Stop generating');
  await see('One, two');

  cloud.reply([text('One, two, three')]);
  await press('Regenerate');
  await see('One, two, three');
  expect(await page.getByText('One, two', { exact: true }).count()).toBe(0);
});

test('an attached file is sent even if it was deleted from the disk', async () => {
  const { cloud, page } = app;
  const file = join(createFolder(), 'plans.md');
  writeFileSync(file, '# Plans');
  // Passes the path, because Playwright's own method passes a copy.
  const devTools = await page.context().newCDPSession(page);
  // The evaluation returns a handle to the file input, whose `objectId` the next command needs to
  // know which element to fill.
  const { result } = await devTools.send('Runtime.evaluate', { expression: 'document.querySelector("[type=file]")' });
  await devTools.send('DOM.setFileInputFiles', { files: [file], objectId: result.objectId });
  // "# Plans" has 7 characters, hence 7 B. The card must be there before the file is deleted,
  // since it shows that the app has taken the file in.
  await page.getByText('Markdown · 7 B').waitFor();
  rmSync(file);
  cloud.reply([text('Good plans.')]);
  await ask('What do you think?');
  await see('Good plans.');
});

test('a branch continues separately and links back to its source', async () => {
  const { cloud, page } = app;
  cloud.reply([text('Raclette.')]);
  await ask('Which cheese melts?');
  await see('Raclette.');
  await press('Branch conversation');
  cloud.reply([text('Gruyère.')]);
  await ask('Which one else?');
  await see('Gruyère.');

  await page.getByText('Branched from').getByRole('button', { name: 'cheese' }).click();
  // Waits until the branch has left the screen. Otherwise the next line could find "Raclette." in
  // the branch, before the source is open.
  await page.getByText('Gruyère.').waitFor({ state: 'hidden' });
  await see('Raclette.');
});

// `reason` is what the details of the error must say, and `begun` is the part of the reply that
// must remain visible. A row gives the one that applies to it.
test.each([
  {
    cause: 'the cloud is unreachable',
    prepare: () => app.page.context().setOffline(true),
    reason: 'Unable to reach the server. Please check your internet connection.',
  },
  {
    cause: 'the quota is used up',
    prepare: () => app.cloud.once('POST /v1/chat/completions', fail(429, 'QUOTA', 'No messages left for today.')),
    reason: 'No messages left for today.',
  },
  {
    cause: 'the reply breaks off',
    // The function delays the break until the page shows the first words, so the error surely
    // comes in the middle of a reply.
    prepare: () => app.cloud.reply([text('Half an'), () => see('Half an'), cut()]),
    begun: 'Half an',
  },
])('when $cause, the user sees an error and can try again', async ({ prepare, reason, begun }) => {
  const { cloud, page } = app;
  await prepare();
  await ask('Anybody there?');
  await page.getByRole('alert').getByText("Couldn't generate a response").waitFor();
  if (begun) await see(begun);
  if (reason) {
    await press('Show details');
    await see(reason);
  }

  // Needed only after the first row, and without effect for the others.
  await page.context().setOffline(false);
  cloud.reply([text('Here I am.')]);
  await press('Retry');
  await see('Here I am.');
  await page.getByRole('alert').waitFor({ state: 'hidden' });
});

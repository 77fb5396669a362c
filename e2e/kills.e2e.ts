import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createFolder, type RunningApp, startApp } from './app';

/** Each takes some 15 seconds, so they run only when asked for: `node bench/kills.mjs 200`. */
const ROUNDS = Number(process.env.KILL_ROUNDS ?? 0);
/** From the moment that the screen shows something until a crash can no longer take it. */
const GRACE_MS = 100;
const MARK = /(?:word|file)-\d+-\d+/g;

test.runIf(ROUNDS > 0)(
  `an app that is killed ${ROUNDS} times at random moments finds all that it had shown`,
  async () => {
    const folder = createFolder();
    let app = await startApp({ signedInAs: 'mara@example.com' });

    for (let round = 1; round <= ROUNDS; round++) {
      const wantsWordCount = await switchWordCount(app);
      const file = join(folder, `file-${round}-1.txt`);
      writeFileSync(file, 'x'.repeat(Math.random() * 3_000_000));
      const work = (async () => {
        await ask(app, round, file);
        await app.page.getByRole('button', { name: 'Regenerate' }).waitFor();
        await ask(app, round);
      })().catch(() => {}); // The kill comes in the middle of it.

      await app.page.getByText(`word-${round}-1`).first().waitFor();
      await setTimeout(Math.random() * 1_500);
      const shown = await readChat(app);
      await setTimeout(GRACE_MS);
      await app.stop('SIGKILL');
      await work;

      app = await startApp({ userDataFolder: app.userDataFolder, cloud: app.cloud });
      // The title may have been on its way.
      const title = new RegExp(`^(Round ${round}:|New conversation$)`);
      await app.page.getByRole('button', { name: title }).first().click();
      const findMissing = async () => {
        const found = await readChat(app);
        return shown.filter((mark) => !found.includes(mark));
      };
      // The cloud finishes a reply that it was writing, and only then hands it out.
      await expect.poll(findMissing, { timeout: 30_000, message: `round ${round}` }).toEqual([]);
      expect(await readWordCount(app), `the setting of round ${round}`).toBe(wantsWordCount);
    }
  },
  60_000 + ROUNDS * 30_000,
);

/** The marks in the open chat, each with the place of its message: of what was asked, sent and answered so far. */
async function readChat({ page }: RunningApp): Promise<string[]> {
  const texts = await page.locator('[data-message-id]').evaluateAll((messages) =>
    messages.map((message) => {
      const names = [...message.querySelectorAll('[alt], [aria-label]')];
      return [message.textContent, ...names.map((it) => it.getAttribute('alt') ?? it.ariaLabel)].join(' ');
    }),
  );
  return texts.flatMap((text, place) => [...new Set(text.match(MARK))].map((mark) => `${place}: ${mark}`));
}

async function ask({ page }: RunningApp, round: number, file?: string): Promise<void> {
  if (file) {
    await page.getByRole('button', { name: 'Attach or configure' }).click();
    const picking = page.waitForEvent('filechooser');
    await page.getByRole('menuitem', { name: 'Add files' }).click();
    await (await picking).setFiles(file);
    await page.getByRole('button', { name: 'Send message', disabled: false }).waitFor();
  }
  // The cloud repeats them, a few at a time.
  const words = Array.from({ length: 60 }, (_, index) => `word-${round}-${index}`);
  await page.getByRole('textbox').fill(`Round ${round}: ${words.join(' ')}`);
  await page.keyboard.press('Enter');
}

/** Leaves an empty chat open. Answers what the setting is now. */
async function switchWordCount(app: RunningApp): Promise<boolean> {
  const isOn = await readWordCount(app, true);
  await app.page.getByRole('button', { name: 'New', exact: true }).click();
  return isOn;
}

async function readWordCount({ page }: RunningApp, isSwitched = false): Promise<boolean> {
  await page.getByRole('textbox').waitFor();
  await page.keyboard.press('Control+,');
  const setting = page.getByRole('switch', { name: 'Show Word Count' });
  if (isSwitched) await setting.click();
  const isOn = await setting.isChecked();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  return isOn;
}

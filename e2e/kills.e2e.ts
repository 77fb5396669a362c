/*
 * Kills the running app again and again at random moments and checks after each restart that what
 * the user had seen is still there. What is typed, asked and attached consists of numbered marks,
 * so that a loss can be named exactly. A round lets one habit act in the background, reads the
 * marks on the screen, waits for the habit's grace period, kills the app, restarts it on the same
 * user data folder and looks for the marks again. The cloud and the provider run on throughout,
 * and losses are collected so that one doesn't end the run.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { startCloud } from '../local-cloud/startCloud';
import { startProviderServer } from '../src/chat/providers/providerServer.testing';
import { createFolder, type RunningApp, startApp } from './app';
import { redirectToProvider } from './redirectToProvider';
import { startLine } from './startLine';

/** Each round takes about 15 seconds, so they run only on request: `node bench/kills.mjs 200`. */
const ROUNDS = Number(process.env.KILL_ROUNDS ?? 0);
/** After a restart, the cloud first finishes the reply that it was writing, and only then delivers it. */
const PATIENCE_MS = 30_000;
const LARGE_FILE_BYTES = 4_000_000;
/**
 * Stands among the marks for something the screen can't show: that the file's content has been
 * stored in full.
 */
const WHOLE_FILE = 'the whole file';

/**
 * One way of using the app that a kill may interrupt. The marks from `read` are compared as
 * strings, so it must name the same thing identically before and after the restart.
 */
interface Habit {
  name: string;
  /** How long after something is shown a crash may still lose it. */
  graceMs: number;
  /** Continues until the app is killed. */
  act(app: RunningApp, round: number): Promise<unknown>;
  /** Returns the marks on the screen, such as "word-1-0" for the first word of round 1. */
  read(app: RunningApp, round: number): Promise<string[]>;
  /** After the restart, opens the place where the app was killed. */
  reopen(app: RunningApp, round: number): Promise<unknown>;
  /** Marks that must be there after the restart, even if they weren't shown before. */
  alsoWanted?(round: number): string[];
}

test.runIf(ROUNDS > 0)(
  `everything shown is still there after the app is killed ${ROUNDS} times at random moments`,
  async () => {
    const folder = createFolder();
    const cloud = await startCloud();
    // The app talks to the cloud through this line, so the connection can be cut while the cloud
    // itself keeps running.
    const line = await startLine(cloud);
    const provider = await startProviderServer();

    // The name has the form of a mark: `file-3-1.txt` is read as "file-3-1", so the file's card
    // counts as something shown.
    function makeFile(round: number, sizeBytes: number): string {
      const file = join(folder, `file-${round}-1.txt`);
      writeFileSync(file, 'x'.repeat(sizeBytes));
      return file;
    }

    const habits: Habit[] = [
      {
        name: 'asks the cloud, with a file',
        graceMs: 100,
        // The random size, up to 3 MB, makes the kill meet the upload at different points.
        // "Regenerate" appears once the reply is complete, and only then does the second question
        // follow.
        async act(app, round) {
          await openNewChat(app);
          await chooseModel(app, 'GPT-5.6 Luna');
          await ask(app, round, makeFile(round, Math.random() * 3_000_000));
          await app.page.getByRole('button', { name: 'Regenerate' }).waitFor();
          await ask(app, round);
        },
        read: readChat,
        reopen: openLatestChat,
      },
      {
        name: 'loses the connection in the middle of a reply',
        graceMs: 100,
        async act(app, round) {
          await openNewChat(app);
          await chooseModel(app, 'GPT-5.6 Luna');
          await ask(app, round);
          // The message at index 1 is the reply. Its second word shows that the reply has begun,
          // so the cut comes in the middle of it.
          await app.page.locator('[data-message-id]').nth(1).getByText(`word-${round}-1`).first().waitFor();
          await setTimeout(Math.random() * 300);
          line.cut();
          await setTimeout(Math.random() * 2_000);
          line.mend();
        },
        read: readChat,
        reopen: openLatestChat,
        // The last of the 60 words has the index 59. It is wanted in both the question (0) and the
        // reply (1), even if the app was killed before the reply was complete.
        alsoWanted: (round) => [`0: word-${round}-59`, `1: word-${round}-59`],
      },
      {
        name: 'types without sending',
        // Typing without a pause may lose the last second.
        graceMs: 1_200,
        async act(app, round) {
          await openNewChat(app);
          // Removes a draft that an earlier round may have left, since this habit never sends its
          // text.
          await app.page.getByRole('textbox').fill('');
          // In round 1 the text has 589 characters, which take about 9 seconds at 15 ms each. The
          // kill follows within about 3 seconds of the first mark, so it hits the app while it is
          // being typed into.
          await app.page.keyboard.type(wordsOf(round), { delay: 15 });
        },
        read: (app, round) => readField(app, round, '.cm-content'),
        reopen: openNewChat,
      },
      {
        name: 'writes a note',
        graceMs: 1_200,
        async act(app, round) {
          await openNotes(app);
          await app.page.getByRole('button', { name: 'New note', exact: true }).first().click();
          await app.page.locator('.qv-note-editor .cm-content').click();
          await app.page.keyboard.type(wordsOf(round), { delay: 15 });
        },
        read: (app, round) => readField(app, round, '.qv-note-editor .cm-content'),
        // Finds the note by its first word. If that is lost, the click times out and the whole
        // note counts as missing.
        async reopen(app, round) {
          await openNotes(app);
          await app.page.getByText(`word-${round}-0`).first().click({ timeout: PATIENCE_MS });
        },
      },
      {
        name: 'asks a model with an API key, with a file',
        graceMs: 100,
        async act(app, round) {
          await openNewChat(app);
          await chooseModel(app, 'Scripted Model');
          await ask(app, round, makeFile(round, LARGE_FILE_BYTES));
        },
        // Combines the screen with the database, since the screen alone can't tell whether the
        // file's content was saved.
        read: async (app, round) => [
          ...(await readChat(app, round)),
          // The card of a file is also shown without its content.
          ...(storedBytes(app, round) >= LARGE_FILE_BYTES ? [WHOLE_FILE] : []),
        ],
        alsoWanted: () => [WHOLE_FILE],
        reopen: openLatestChat,
      },
    ];

    const losses: string[] = [];
    // Only the first start signs in. The later ones must find the session in the user data folder.
    let app: RunningApp = await startApp({ signedInAs: 'mara@example.com', cloud: line.cloud, withUnreleased: true });
    // Applies to one page, so it is repeated after every restart. Here it comes before the
    // provider is added, which already sends a request to verify the key.
    await redirectToProvider(app.page, provider);
    await addProvider(app);
    for (let round = 1; round <= ROUNDS; round++) {
      // The habits take turns: round 1 uses the one at index 1, round 5 the one at index 0, so
      // five rounds in a row cover them all.
      const habit = habits[round % habits.length] as Habit;
      // Flips a setting in every round and remembers its new state, so a lost change shows up as
      // the opposite value after the restart.
      const wantsWordCount = await readWordCount(app, true);
      // Not awaited here, because the kill is meant to come in the middle. The steps still pending
      // then fail, which is expected and therefore ignored.
      const work = habit.act(app, round).catch(() => {});
      // Waits for the first mark, as a round with nothing on the screen would have nothing to
      // lose.
      await expect.poll(() => habit.read(app, round), { message: habit.name }).not.toEqual([]);
      await setTimeout(Math.random() * 1_500);
      // Read before the grace period, so whatever appears during it isn't demanded after the
      // restart.
      const shown = await habit.read(app, round);
      await setTimeout(habit.graceMs);
      await app.stop('SIGKILL');
      // An act can outlive the app: the habit that cuts the line may still have its cut and mend
      // ahead, which would otherwise hit the restarted app.
      await work;
      line.mend();

      app = await startApp({ userDataFolder: app.userDataFolder, cloud: line.cloud, withUnreleased: true });
      await redirectToProvider(app.page, provider);
      const wanted = [...shown, ...(habit.alsoWanted?.(round) ?? [])];
      const missing = await findMissing(app, round, habit, wanted);
      if ((await readWordCount(app)) !== wantsWordCount) missing.push('a setting');
      const result = missing.length === 0 ? 'all there' : `lost ${missing.length} of ${wanted.length}, ${missing[0]}`;
      console.log(`Round ${round}, ${habit.name}: ${result}`);
      if (missing.length > 0) losses.push(`${round}: ${result}`);
    }
    line.close();
    await provider.close();
    await cloud.close();
    expect(losses).toEqual([]);
  },
  120_000 + ROUNDS * 90_000,
);

/** Returns the marks that don't come back after the restart. */
async function findMissing(app: RunningApp, round: number, habit: Habit, wanted: string[]): Promise<string[]> {
  const end = performance.now() + PATIENCE_MS;
  let missing = wanted;
  // If the place can't be reopened, `missing` still holds everything that was wanted, so the round
  // counts as a loss and the run goes on.
  try {
    await habit.reopen(app, round);
    while (missing.length > 0 && performance.now() < end) {
      await setTimeout(100);
      const found = await habit.read(app, round);
      // Compares with the latest reading only. Marks that come back one after another must in the
      // end be on the screen together.
      missing = wanted.filter((mark) => !found.includes(mark));
    }
  } catch (error) {
    console.error(error);
  }
  return missing;
}

/** Returns the marks in the open chat, each after the index of its message: from questions, files and replies. */
async function readChat({ page }: RunningApp, round: number): Promise<string[]> {
  const texts = await page.locator('[data-message-id]').evaluateAll((messages) =>
    messages.map((message) => {
      // A file's name may stand only in an image's alternative text or in a label, where
      // `innerText` doesn't find it.
      const names = [...message.querySelectorAll('[alt], [aria-label]')];
      // biome-ignore lint/performance/useDomNodeTextContent: only this keeps the last word apart from the word count
      const text = (message as HTMLElement).innerText;
      return [text, ...names.map((it) => it.getAttribute('alt') ?? it.ariaLabel)].join(' ');
    }),
  );
  // The sixth word of a question in round 1 becomes "0: word-1-5", so a word that is in the
  // question but lost from the reply is noticed. The Set drops repeats within one message.
  return texts.flatMap((text, place) => [...new Set(marksIn(text, round))].map((mark) => `${place}: ${mark}`));
}

async function readField({ page }: RunningApp, round: number, selector: string): Promise<string[]> {
  const texts = await page.locator(selector).allTextContents();
  return marksIn(texts.join(' '), round);
}

/** Returns only the marks of this round. Those of others may still be on the screen. */
function marksIn(text: string, round: number): string[] {
  // The hyphen after the round keeps rounds apart: for round 1, "word-11-2" doesn't match. If
  // "word-1-12" is only half written, it reads as "word-1-1", a mark that an earlier word has
  // already given, so no false mark arises.
  return text.match(new RegExp(`(?:word|file)-${round}-\\d+`, 'g')) ?? [];
}

/** Returns how many bytes of the round's file are in the database. */
function storedBytes({ userDataFolder }: RunningApp, round: number): number {
  const profiles = join(userDataFolder, 'profiles/v1');
  // Takes the first profile folder, which presumes that the user data folder holds just one.
  const path = join(profiles, String(readdirSync(profiles)[0]), 'quorvanel.db');
  // Read-only, because the app has the same database open at this time.
  const db = new Database(path, { readonly: true });
  try {
    // `total` returns 0 if no row matches, where `sum` would return NULL. So a file that isn't
    // stored yet simply counts as 0 bytes.
    const select = db.prepare('SELECT total(octet_length(url)) FROM attachments WHERE file_name = ?').pluck();
    return Number(select.get(`file-${round}-1.txt`));
  } finally {
    db.close();
  }
}

const wordsOf = (round: number) => Array.from({ length: 60 }, (_, index) => `word-${round}-${index}`).join(' ');

async function ask({ page }: RunningApp, round: number, file?: string): Promise<void> {
  if (file) {
    await page.getByRole('button', { name: 'Attach or configure' }).click();
    // Waiting starts before the click that opens the chooser, otherwise the event could be missed.
    // It is awaited only after that click.
    const picking = page.waitForEvent('filechooser');
    await page.getByRole('menuitem', { name: 'Add files' }).click();
    await (await picking).setFiles(file);
    // The button becomes usable when the attachment is ready, so the message isn't sent without
    // its file.
    await page.getByRole('button', { name: 'Send message', disabled: false }).waitFor();
  }
  // The cloud repeats the words, a few at a time.
  await page.getByRole('textbox').fill(`Round ${round}: ${wordsOf(round)}`);
  await page.getByRole('button', { name: 'Send message' }).click();
}

async function openNewChat({ page }: RunningApp): Promise<void> {
  await page.getByRole('tab', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByRole('textbox').waitFor();
}

/** Opens the chat with the latest message. */
async function openLatestChat({ page }: RunningApp): Promise<void> {
  await page.getByRole('tab', { name: 'Home' }).click();
  // The long timeout covers the time after a restart in which the cloud is still finishing its
  // reply.
  await page.locator('.qv-recent-row').first().getByRole('button').first().click({ timeout: PATIENCE_MS });
}

async function openNotes({ page }: RunningApp): Promise<void> {
  await page.getByRole('tab', { name: 'Notes' }).click();
}

async function chooseModel({ page }: RunningApp, name: 'GPT-5.6 Luna' | 'Scripted Model'): Promise<void> {
  // The button bears the name of the chosen model, so it is looked up by either name. If it
  // already shows the wanted one, the menu stays closed.
  const choice = page.getByRole('button', { name: /^(GPT-5.6 Luna|Scripted Model)/ });
  if ((await choice.textContent())?.includes(name)) return;
  await choice.click();
  if (name === 'Scripted Model') await page.getByRole('button', { name: 'My Models' }).click();
  await page.getByRole('button', { name }).last().click();
}

/**
 * Runs once, in the first app. After the restarts, the key and the model must come from the user
 * data folder.
 */
async function addProvider({ page }: RunningApp): Promise<void> {
  await page.getByRole('textbox').waitFor();
  await page.keyboard.press('Control+,');
  await page.getByRole('button', { name: 'Models & API keys' }).click();
  await page.getByRole('button', { name: 'Mistral' }).click();
  await page.getByRole('textbox', { name: 'Custom Base URL' }).fill('http://localhost:8080/v1');
  await page.getByRole('textbox', { name: 'API Key' }).fill('key');
  await page.getByRole('button', { name: 'Save & Verify' }).click();
  await page.getByText('Verified!').waitFor();
  await page.keyboard.press('Escape');
}

/**
 * Returns the state after the switch, if one was asked for. It goes back at the end, so that the
 * habit that follows finds the tabs again.
 */
async function readWordCount({ page }: RunningApp, isSwitched = false): Promise<boolean> {
  await page.getByRole('tab', { name: 'Home' }).waitFor();
  await page.keyboard.press('Control+,');
  const setting = page.getByRole('switch', { name: 'Show Word Count' });
  if (isSwitched) await setting.click();
  const isOn = await setting.isChecked();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  return isOn;
}

// Compares an account of 50,000 conversations, the newest with 5,000 messages, with one that has 50 of each: the time
// from the first paint to a text field that accepts input, the time to open the conversation and to show a typed
// letter, and how busy the app is afterwards.
// Run it with everything built: node bench/large.mjs
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { appWindow, processorShareOf, signUp, start } from './app.mjs';
import { median } from './measure';
import { openProfile, timeOf } from './openProfile';

const ROUNDS = 5;
const LETTERS = 40;
/**
 * The keys serve as folder names and as the columns of `results`. Another size also needs a place
 * in the type of `results` and in the list that the rounds go through.
 */
const SIZES = {
  few: { conversations: 50, messages: 50 },
  many: { conversations: 50_000, messages: 5_000 },
};

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const results: Record<string, { few: number[]; many: number[] }> = {};
// The sign-up has to come first, because `openProfile` looks for the account's folder in the data
// folder. Filling happens directly in the database, while the app isn't running.
for (const [name, { conversations, messages }] of Object.entries(SIZES)) {
  await signUp(appWindow(join(folder, name), { flags: ['--headless'] }));
  fillProfile(join(folder, name), conversations, messages);
}
// Both accounts take turns within a round, so a machine that gets slower during the run affects
// both medians.
for (let round = 0; round < ROUNDS; round++) {
  for (const name of ['few', 'many'] as const) {
    for (const [what, value] of Object.entries(await use(join(folder, name)))) {
      results[what] ??= { few: [], many: [] };
      results[what][name].push(value);
    }
  }
}
for (const [what, values] of Object.entries(results)) {
  const parts = Object.entries(values).map(([name, all]) => `${name} ${median(all).toFixed(1)}`);
  console.log(`${what}: ${parts.join(', ')}`);
}
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/**
 * Adds one conversation less than asked for, and then the long one as the newest. Its messages end
 * one minute before its own time: with 50,000 conversations and 5,000 messages they lie at minutes
 * 45,000 to 49,999.
 */
function fillProfile(userDataFolder: string, conversationCount: number, messageCount: number): void {
  const profile = openProfile(userDataFolder);
  // One transaction for the whole loop avoids a commit for each of up to 49,999 conversations.
  profile.inTransaction(() => {
    for (let n = 0; n < conversationCount - 1; n++) profile.addConversation(`c${n}`, `Conversation ${n}`, timeOf(n));
  });
  profile.addConversation('long', 'The long one', timeOf(conversationCount), messageCount);
  const texts = Array.from({ length: messageCount }, (_, n) => ({
    id: `m${n}`,
    conversation_id: 'long',
    role: n % 2 ? ('assistant' as const) : ('user' as const),
    content: `${n}. ${'Some words of a **usual** message. '.repeat(n % 2 ? 12 : 2)}`,
    created_at: timeOf(conversationCount - messageCount + n),
  }));
  profile.addMessages(texts);
  profile.close();
}

/**
 * Starts the app anew on a filled folder and returns one value for each label. The labels become
 * the keys of `results`, so they have to be the same in each round.
 */
async function use(userDataFolder: string): Promise<Record<string, number>> {
  const { page, pid, end } = await start(appWindow(userDataFolder, { flags: ['--headless'] }));
  const toField = await page.evaluate(async () => {
    // This function runs in the page, where the imported `setTimeout` of Node doesn't exist. The
    // check every 4 ms limits how exact the result is.
    while (!document.querySelector('[contenteditable="true"]'))
      await new Promise((done) => globalThis.setTimeout(done, 4));
    // Both times count from the start of the navigation. Without a paint entry, the result is the
    // whole time since then.
    return performance.now() - (performance.getEntriesByName('first-paint')[0]?.startTime ?? 0);
  });
  await setTimeout(3_000);
  const openedAt = performance.now();
  await page.getByRole('button', { name: 'The long one' }).first().click();
  await page.locator('[data-message-id]').last().waitFor();
  const toMessages = performance.now() - openedAt;
  await setTimeout(5_000);
  const share = await processorShareOf(pid, 5);
  await page.locator('.cm-content').click();
  const letterMs = await page.evaluate(async (count) => {
    const times: number[] = [];
    for (let n = 0; n < count; n++) {
      const start = performance.now();
      document.execCommand('insertText', false, 'a');
      // The timer is set inside the frame callback, so it fires after that frame's work, and the
      // time includes layout.
      await new Promise((done) => requestAnimationFrame(() => globalThis.setTimeout(done, 0)));
      times.push(performance.now() - start);
    }
    // Takes the median here, as the page can't reach the imported `median`. Of 40 sorted times
    // this is the one at index 20.
    return times.sort((a, b) => a - b)[Math.floor(count / 2)] ?? 0;
  }, LETTERS);
  await end();
  return {
    'first paint to field, ms': toField,
    'click to messages, ms': toMessages,
    'a letter to its frame, ms': letterMs,
    'busy afterwards, % of a core': share,
  };
}

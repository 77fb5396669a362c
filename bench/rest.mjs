// What the app takes while nobody uses it, next to a bare app window of the browser: of one processor core, and of the
// memory, at once and after 100 messages.
// Run it on a desktop, with everything built and port 8080 free: node bench/rest.mjs
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { appWindow, ask, bareWindow, memoryOf, processorShareOf, signUp, start } from './app.mjs';

const TURNS = 50;
const SECONDS = 20;
/** Until the caret, greeting and garbage of a start have come to rest. */
const SETTLING_MS = 25_000;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));

const bare = await start(bareWindow(folder));
await bare.browser.close();
await setTimeout(5_000);
const bareMemory = memoryOf(bare.pid);
console.log(`bare app window: ${(await processorShareOf(bare.pid, SECONDS)).toFixed(2)} % of a core, ${bareMemory} MB`);
bare.app.kill();

const subject = appWindow(folder);
await signUp(subject);
const app = await start(subject);
await app.page.getByRole('textbox').waitFor();
await rest('at the start');
for (let turn = 0; turn < TURNS; turn += 1) {
  await ask(app.page, `Question ${turn}: what is the capital of country number ${turn}?`);
}
await rest(`after ${2 * TURNS} messages`);
await app.end();
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** @param {string} when */
async function rest(when) {
  await setTimeout(SETTLING_MS);
  const memory = memoryOf(app.pid);
  const share = await processorShareOf(app.pid, SECONDS);
  console.log(`the app ${when}: ${share.toFixed(2)} % of a core, ${memory} MB, ${memory - bareMemory} above bare`);
}

// Measures the memory and the processor time of the idle app, after the start and after 100 messages, next to a bare
// app window of the browser.
// Run it on a desktop, with everything built: node bench/rest.mjs
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { appWindow, ask, bareWindow, memoryOf, processorShareOf, signUp, start } from './app.mjs';

const TURNS = 50;
/** Long enough to include the work that the browser itself does about once a minute. */
const SECONDS = 60;
/** After this time, the caret, the greeting, the mascot and the garbage collection of a start have come to rest. */
const SETTLING_MS = 75_000;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));

// Measured while the app isn't running, because two browsers share the memory of their code.
const bareMemory = await besideBareWindow(({ pid }) => memoryOf(pid));

const subject = appWindow(folder);
await signUp(subject);
await rest('at the start', 0);
await rest(`after ${2 * TURNS} messages`, TURNS);
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** @param {string} when @param {number} turns */
async function rest(when, turns) {
  const { app, browser, page, pid } = await start(subject);
  await page.getByRole('textbox').waitFor();
  for (let turn = 0; turn < turns; turn += 1) {
    await ask(page, `Question ${turn}: what is the capital of country number ${turn}?`);
  }
  // Disconnects first: a DevTools connection takes memory in the page.
  await browser.close();
  await setTimeout(SETTLING_MS);
  const memory = memoryOf(pid);
  const shares = await besideBareWindow((bare) =>
    Promise.all([pid, bare.pid].map((it) => processorShareOf(it, SECONDS))),
  );
  const [share, bareShare] = shares.map((it) => it.toFixed(2));
  console.log(`the app ${when}: ${share} % of a core (bare: ${bareShare}), ${memory} MB (bare: ${bareMemory})`);
  app.kill();
  await once(app, 'exit');
}

/** @template Result @param {(bare: Awaited<ReturnType<typeof start>>) => Result | Promise<Result>} measure */
async function besideBareWindow(measure) {
  const bare = await start(bareWindow(folder));
  await bare.browser.close();
  await setTimeout(SETTLING_MS);
  const result = await measure(bare);
  bare.app.kill();
  await once(bare.app, 'exit');
  return result;
}

// Measures how many frames a second the app draws while five models answer side by side, each with 80 pieces of text a
// second. The same page at rest shows how busy the machine is.
// Run it with everything built: node bench/committee.mjs
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { appWindow, signUp, start } from './app.mjs';

const COLUMNS = 5;
const ROUNDS = 5;
const ROUND_MS = 3_000;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const subject = appWindow(folder, { flags: ['--headless'] });
await signUp(subject);
const { page, end } = await start(subject);
await page.setViewportSize({ width: 1440, height: 900 });
await page.getByRole('textbox').fill('/committee');
await page.keyboard.press('Enter');
const models = page.getByRole('dialog', { name: 'Model Committee' }).getByRole('group').getByRole('button');
await models.first().waitFor();
while ((await models.and(page.locator('[aria-pressed="true"]')).count()) < COLUMNS) {
  await models.and(page.locator('[aria-pressed="false"]')).first().click();
}
await page.keyboard.press('Escape');
await setTimeout(1_000);
console.log(`at rest: ${(await page.evaluate(countFrames, ROUND_MS)).toFixed(0)} frames a second`);

await page.evaluate(answerWithoutEnd);
await page.getByRole('textbox').fill('What is there to see?');
await page.keyboard.press('Enter');
await page.waitForFunction((count) => document.querySelectorAll('.qv-committee-preview').length === count, COLUMNS);
await setTimeout(1_000);
const rates = [];
for (let round = 0; round < ROUNDS; round += 1) rates.push(await page.evaluate(countFrames, ROUND_MS));
rates.sort((a, b) => b - a);
// Other programs can only cost frames, so the best round is the most accurate.
console.log(`${COLUMNS} columns: ${rates[0]?.toFixed(0)} (all rounds: ${rates.map(Math.round).join(', ')})`);
await end();
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** Runs in the page. @param {number} forMs @returns {Promise<number>} */
function countFrames(forMs) {
  return new Promise((resolve) => {
    const startedAt = performance.now();
    let count = 0;
    requestAnimationFrame(function draw() {
      count += 1;
      const passedMs = performance.now() - startedAt;
      if (passedMs < forMs) requestAnimationFrame(draw);
      else resolve((count * 1000) / passedMs);
    });
  });
}

/** Runs in the page. Replaces the responses of the cloud, which is slower, with endless ones. */
function answerWithoutEnd() {
  const PIECE_MS = 12.5;
  const WORDS = 'Some **words** that a model might `write` about what there is to see in a town like this one. '.split(
    /(?<= )/,
  );
  const { fetch } = window;
  window.fetch = async (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    if (!address.endsWith('/chat/completions')) return fetch(input, init);
    const startedAt = performance.now();
    let sent = 0;
    const body = new ReadableStream({
      async pull(stream) {
        const waitMs = startedAt + sent * PIECE_MS - performance.now();
        if (waitMs > 0) await new Promise((resolve) => window.setTimeout(resolve, waitMs));
        const delta = `${WORDS[sent % WORDS.length]}${sent % 60 === 59 ? '\n\n' : ''}`;
        sent += 1;
        const frame = `data: ${JSON.stringify({ event: { type: 'content', delta } })}\n\n`;
        stream.enqueue(new TextEncoder().encode(frame));
      },
    });
    return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
  };
}

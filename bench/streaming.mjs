// Measures what an update of a streaming reply costs the page, in the built app: code next to plain text, when the
// reply has reached different lengths. Run it with everything built: node bench/streaming.mjs
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { appWindow, signUp, start } from './app.mjs';
import { mainThreadTimes } from './mainThreadTasks.mjs';

const KILOBYTES = [12, 100, 400];
const UPDATES = 100;
const WORDS = 'Some words that a model might write about what there is to see in a town like this one. ';
const CODE = `/** Returns the towns whose name begins with the letter. */
export function findTowns(towns: readonly Town[], letter: string): Town[] {
  const found = towns.filter((town) => town.name.startsWith(letter));
  if (found.length === 0) console.warn(\`No town begins with "\${letter}"\`);
  return found.toSorted((a, b) => b.people - a.people); // the largest first
}

`;
const REPLIES = [
  { name: 'text', opening: '', piece: `${WORDS.repeat(6).trim()}\n\n` },
  { name: 'code', opening: '```ts\n', piece: CODE },
];

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const subject = appWindow(folder, { flags: ['--headless'] });
await signUp(subject);
const { browser, page, end } = await start(subject);
await page.setViewportSize({ width: 1440, height: 900 });
await page.evaluate(answerInSteps);

for (const kilobytes of KILOBYTES) {
  const costs = [];
  for (const { name, opening, piece } of REPLIES) {
    const { script, layout } = await measure(opening, piece, kilobytes * 1000);
    console.log(
      `${kilobytes} KB of ${name}:`.padEnd(20),
      `script ${script.toFixed(1)} ms, layout ${layout.toFixed(1)} ms`,
    );
    costs.push(script + layout);
  }
  const [text = 0, code = 0] = costs;
  console.log(`An update of code costs ${(code / text).toFixed(1)} times as much as one of text.`);
}
await end();
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** Resolves to the times of an update, in ms. @param {string} opening @param {string} piece @param {number} length */
async function measure(opening, piece, length) {
  const text = opening + piece.repeat(Math.round(length / piece.length));
  await page.evaluate((reply) => Object.assign(window, { reply }), { text, piece });
  await page.getByRole('textbox').fill('Go on');
  await page.keyboard.press('Enter');
  await page.locator('.md-content:not([aria-busy])').last().waitFor();
  await page.evaluate('addPieces(20)');
  await browser.startTracing(page, { categories: ['toplevel', 'devtools.timeline'] });
  await page.evaluate(`addPieces(${UPDATES})`);
  const trace = await browser.stopTracing();
  await page.getByRole('button', { name: 'Stop' }).last().click();
  await page.getByRole('button', { name: 'New', exact: true }).last().click();
  const { script, layout } = mainThreadTimes(trace);
  return { script: script / UPDATES, layout: layout / UPDATES };
}

/**
 * Runs in the page. Replaces the responses of the cloud with one that `addPieces` continues: each piece arrives after
 * the one before it was painted, so that it is an update of its own on every machine.
 */
function answerInSteps() {
  const PIECE_LENGTH = 13;
  /** The app updates a reply at most every 32 ms. */
  const UPDATE_MS = 40;
  const own = /** @type {any} */ (window);
  const { fetch } = window;
  /** @type {(delta: string) => void} */
  let send = () => {};
  let position = 0;
  window.fetch = async (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    if (!address.endsWith('/chat/completions')) return fetch(input, init);
    const body = new ReadableStream({
      start(stream) {
        send = (delta) =>
          stream.enqueue(
            new TextEncoder().encode(`data: ${JSON.stringify({ event: { type: 'content', delta } })}\n\n`),
          );
        position = 0;
        send(own.reply.text);
      },
    });
    return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
  };
  own.addPieces = async (/** @type {number} */ count) => {
    for (let index = 0; index < count; index += 1) {
      const { piece } = own.reply;
      send((piece + piece).slice(position, position + PIECE_LENGTH));
      position = (position + PIECE_LENGTH) % piece.length;
      await new Promise((resolve) => window.setTimeout(() => requestAnimationFrame(resolve), UPDATE_MS));
    }
  };
}

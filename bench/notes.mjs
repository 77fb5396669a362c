// Types in a note while all notes together have 1, 2, 4 and 8 million characters, and measures how long each key keeps
// the page busy, including everything that is saved in the meantime. Run it with `node bench/notes.mjs`.
import { inBrowser } from './inBrowser.mjs';

const KEYS = 200;
const NOTES_PER_MILLION = 200;

for (const millions of [1, 2, 4, 8]) {
  await inBrowser('bench/pages/notes.tsx', async (page) => {
    await page.evaluate(`openNotes(${millions * NOTES_PER_MILLION})`);
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable');
    const busySeconds = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0;
    };
    const type = async (/** @type {number} */ count) => {
      for (let key = 0; key < count; key += 1) await page.keyboard.press(key % 6 === 5 ? 'Space' : 'x', { delay: 20 });
    };
    await page.locator('.qv-note-text .cm-content').click();
    await type(KEYS / 2);
    const before = await busySeconds();
    await type(KEYS);
    const cost = ((await busySeconds()) - before) * 1000;
    console.log(`${millions} million characters: ${(cost / KEYS).toFixed(1)} ms for each key`);
  });
}

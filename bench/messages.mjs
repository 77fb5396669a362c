// Types and scrolls in a conversation of 500 messages while a reply streams, and finds the task that blocks the page
// the longest. Run it with `node bench/messages.mjs`.
import { inBrowser } from './inBrowser.mjs';
import { mainThreadTasks } from './mainThreadTasks.mjs';

const RUNS = 6;

await inBrowser('bench/pages/messages.tsx', async (page) => {
  console.log(`first frame: ${Math.round(await page.evaluate('openConversation()'))} ms`);
  await page.waitForFunction('isConversationReady()');
  await page.getByRole('textbox').click();
  await page.mouse.move(400, 200);
  await page.evaluate('startReply()');

  const browser = page.context().browser();
  /** @type {number[]} */
  const longest = [];
  for (let run = 0; run < RUNS; run++) {
    await browser?.startTracing(page, { categories: ['toplevel'] });
    // Up through the conversation, and back to the reply.
    for (const distance of [-400, -400, -400, 400, 400, 400]) {
      await page.keyboard.type('a few words ', { delay: 15 });
      for (let turn = 0; turn < 6; turn++) await page.mouse.wheel(0, distance);
    }
    longest.push(mainThreadTasks(await browser?.stopTracing()).at(-1) ?? 0);
  }
  // Other programs can only make a task longer, so the shortest time is the most accurate.
  const times = longest.sort((a, b) => a - b).map(Math.round);
  console.log(`longest task while typing and scrolling: ${times[0]} ms (all runs: ${times.join(', ')})`);
});

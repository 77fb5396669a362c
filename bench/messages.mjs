// Types and scrolls in a conversation of 500 messages while a reply streams, and looks for tasks that keep the page from
// answering. Run it with `node bench/messages.mjs`.
import { inBrowser } from './inBrowser.mjs';
import { mainThreadTasks } from './mainThreadTasks.mjs';

const ROUNDS = 40;
const LONGEST_MS = 50;

await inBrowser('bench/pages/messages.tsx', async (page) => {
  console.log(`first frame: ${Math.round(await page.evaluate('openConversation()'))} ms`);
  await page.waitForFunction('isWholeConversationDrawn()');
  await page.getByRole('textbox').click();

  const browser = page.context().browser();
  await browser?.startTracing(page, { categories: ['toplevel'] });
  await page.evaluate('startReply()');
  await page.mouse.move(400, 200);
  for (let round = 0; round < ROUNDS; round++) {
    await page.keyboard.type('a few words ', { delay: 15 });
    // Up through the conversation, and back to the reply.
    for (let turn = 0; turn < 6; turn++) await page.mouse.wheel(0, round % 8 < 4 ? -400 : 400);
  }
  const times = mainThreadTasks(await browser?.stopTracing());
  const long = times.filter((time) => time > LONGEST_MS);
  console.log(
    `${times.length} tasks, the longest ${times.at(-1)?.toFixed(0)} ms; over ${LONGEST_MS} ms: ${long.length}`,
  );
});

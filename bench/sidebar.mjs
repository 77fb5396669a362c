// Scrolls through 5,000 conversations in the sidebar while they change, and measures the tasks that block the page. Run
// it with `node bench/sidebar.mjs`.
import { inBrowser } from './inBrowser.mjs';
import { mainThreadTasks } from './mainThreadTasks.mjs';

const ROUNDS = 300;

await inBrowser('bench/pages/sidebar.tsx', async (page) => {
  console.log(`first frame: ${Math.round(await page.evaluate('openSidebar()'))} ms`);
  const browser = page.context().browser();
  await browser?.startTracing(page, { categories: ['toplevel'] });
  await page.mouse.move(100, 400);
  for (let round = 0; round < ROUNDS; round++) {
    await page.mouse.wheel(0, 600);
    if (round % 10 === 0) await page.evaluate(`changeOneConversation(${round})`);
  }
  const times = mainThreadTasks(await browser?.stopTracing());
  const longerThanFrame = times.filter((time) => time > 16).length;
  console.log(`${times.length} tasks, the longest ${times.at(-1)?.toFixed(0)} ms; over one frame: ${longerThanFrame}`);
});

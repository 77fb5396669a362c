// Measures how long the page is blocked while it shows a text that arrived in one piece, for different kinds of text.
// Run it with `node bench/longTexts.mjs`.
import { inBrowser } from './inBrowser.mjs';
import { mainThreadTasks } from './mainThreadTasks.mjs';

const MEGABYTES = [1, 2, 4, 8];
const WORDS = 'Some words of a **usual** reply. ';
const TEXTS = {
  paragraphs: ['', `${WORDS.repeat(12)}\n\n`],
  'one paragraph': ['', WORDS],
  lines: ['', `${WORDS}\n`],
  'one list': ['', `- ${WORDS}\n`],
  'one table': ['| a | b |\n|---|---|\n', `| cell | ${WORDS}|\n`],
  'one code block': ['```js\n', 'const value = compute("text", 1); // what it is\n'],
  'one line of code': ['```json\n', '{"id":1,"name":"some name"},'],
  'one sign': ['', '…'],
};

await inBrowser('bench/pages/markdown.tsx', async (page) => {
  const browser = page.context().browser();
  for (const [name, [start, piece]] of Object.entries(TEXTS)) {
    const longest = [];
    for (const size of MEGABYTES) {
      await browser?.startTracing(page, { categories: ['toplevel'] });
      await page.evaluate(`showArrivedText(${JSON.stringify(start)}, ${JSON.stringify(piece)}, ${size * 1e6})`);
      longest.push(Math.round(mainThreadTasks(await browser?.stopTracing()).at(-1) ?? 0));
    }
    console.log(`${name.padEnd(20)}longest task at ${MEGABYTES.join(', ')} MB: ${longest.join(', ')} ms`);
  }
});

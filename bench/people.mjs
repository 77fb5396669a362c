// Measures how long it takes to open a thread between people or a discussion of the Community, and to show one more
// message there, at growing lengths. Run it with `node bench/people.mjs`.
import { inBrowser } from './inBrowser.mjs';

await inBrowser('bench/pages/people.tsx', async (page) => {
  for (const place of ['Thread', 'Discussion']) {
    await page.evaluate(`measure${place}(100)`); // Warm-up.
    for (const count of [500, 1000, 2000, 4000]) {
      const { open, arrival, elements } = await page.evaluate(`measure${place}(${count})`);
      const times = `open ${open.toFixed(1)} ms, one more ${arrival.toFixed(2)} ms`;
      console.log(`${place.toLowerCase()} of ${count}: ${times}, ${elements} elements`);
    }
  }
});

// Types into a composer that contains 20,000 characters, and measures the time from each key press to the painted
// letter. Run it with `node bench/composer.mjs`.
import { inBrowser } from './inBrowser.mjs';

const KEYS = 200;
const WARM_UP_KEYS = 60;
const PASSAGE = `## Where things stand

The draft talks about **waiting times**, and about \`median\` and _mean_ values. It goes on for a few lines, as a real one
does, so that the field has to wrap it and to scroll.

- a point of the list, with a few more words
- and another one
`;
const DRAFT = PASSAGE.repeat(Math.ceil(20_000 / PASSAGE.length));

await inBrowser(
  'bench/pages/composer.tsx',
  async (page) => {
    const field = page.getByRole('textbox');
    const type = async (/** @type {number} */ count) => {
      for (let key = 0; key < count; key += 1) await page.keyboard.press(key % 6 === 5 ? 'Space' : 'x', { delay: 5 });
    };
    await field.click();
    await page.keyboard.insertText(DRAFT);
    for (const place of ['Control+End', 'Control+Home']) {
      await field.click();
      await page.keyboard.press(place);
      await type(WARM_UP_KEYS);
      await page.evaluate('watchKeys()');
      await type(KEYS);
      /** @type {number[]} */
      const times = await page.evaluate('keyTimes()');
      times.sort((a, b) => a - b);
      const at = (/** @type {number} */ share) => times[Math.floor((times.length - 1) * share)]?.toFixed(1);
      console.log(
        `${place}: median ${at(0.5)} ms, 95 % within ${at(0.95)} ms, longest ${at(1)} ms (${times.length} keys)`,
      );
    }
  },
  // Draws frames as soon as they are ready, so that the times don't include waiting for the screen.
  ['--disable-gpu-vsync', '--disable-frame-rate-limit'],
);

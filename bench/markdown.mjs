// Measures the Markdown view in the browser, beside the packages that others use. Run it with `node bench/markdown.mjs`.
import { inBrowser } from './inBrowser.mjs';

await inBrowser('bench/pages/markdown.tsx', async (page) => {
  for (const measure of ['measureWholeReply', 'measureStreaming', 'measureHostileTexts']) {
    /** @type {[string, string][]} */
    const report = await page.evaluate(`${measure}()`);
    for (const [what, result] of report) console.log(`${what.padEnd(48)}${result}`);
  }
});

// Compares the Markdown view with packages that other apps use, in the browser. Run it with `node bench/markdown.mjs`.
import { inBrowser } from './inBrowser.mjs';

const MEASURES = [
  'measureWholeReply',
  'measureStreaming',
  'measureLongReply',
  'measureGrowth',
  'measureLongWords',
  'measureHostileTexts',
];

await inBrowser('bench/pages/markdown.tsx', async (page) => {
  for (const measure of MEASURES) {
    /** @type {[string, string][]} */
    const report = await page.evaluate(`${measure}()`);
    for (const [what, result] of report) console.log(`${what.padEnd(48)}${result}`);
  }

  const examples = await loadExamples();
  if (!examples) {
    console.log('For the examples of CommonMark, run `npm install --no-save commonmark-spec` first.');
    return;
  }
  const { equalCount, faults } = await page.evaluate(`compareExamples(${JSON.stringify(examples)})`);
  console.log(`${equalCount} of ${examples.length} examples of CommonMark have the structure of the reference`);
  for (const { number, markdown, own, expected } of faults) console.log({ number, markdown, own, expected });
});

/** Resolves to undefined if the package isn't installed. Only this measurement needs it, so it isn't a dependency. */
async function loadExamples() {
  const name = 'commonmark-spec';
  const spec = await import(name).catch(() => null);
  return spec?.default.tests.map((/** @type {{ markdown: string }} */ test) => ({
    ...test,
    markdown: test.markdown.replaceAll('→', '\t'),
  }));
}

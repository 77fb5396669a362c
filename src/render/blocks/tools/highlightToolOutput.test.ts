/*
 * Checks the highlighter's spans, that its markup loses no text, where long lines are broken, and
 * how much processor time repetitive input takes.
 */
import { expect, test } from 'vitest';
import { processorTimeOf } from '../../../foundation/processorTime.testing';
import { highlightToolOutput, reflowToolOutput } from './highlightToolOutput';

test('highlights the important parts and keeps every character', () => {
  const output = '$ cat src/a.ts\nerror: "<b>" in 12 files, done in 4.5 ms';
  const html = highlightToolOutput(output, false);
  for (const piece of [
    '<span class="hl-pr">$ </span>',
    '<span class="hl-fp">src/a.ts</span>',
    '<span class="hl-ke">error</span>',
    '<span class="hl-qt">&quot;&lt;b&gt;&quot;</span>',
    '<span class="hl-nm">12</span> files',
    '<span class="hl-nm">4.5</span> ms',
  ]) {
    expect(html).toContain(piece);
  }
  // The tags must go before the entities are decoded. Otherwise the `<b>` in the output itself
  // would look like a tag and be removed too.
  const text = html
    .replace(/<[^>]+>/g, '')
    .replaceAll('&quot;', '"')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>');
  expect(text).toBe(output);
  expect(highlightToolOutput('error: 12 <files>', true)).toBe('error: 12 &lt;files&gt;');
});

test('breaks a long single line where new code begins, and leaves other output unchanged', () => {
  const code = 'package main import "fmt" func main() { fmt.Println("hello") } // the end '.repeat(4);
  expect(reflowToolOutput(code)).toContain('\nfunc main() {\nfmt.Println("hello") }\n// the end');
  // 199 characters are one short of the minimum length for a reflow.
  expect(reflowToolOutput(code.slice(0, 199))).toBe(code.slice(0, 199));
  // These 420 characters are long enough, but `split` counts 21 lines, an average of 20
  // characters, far below the 150 needed.
  const lines = 'a short line of text\n'.repeat(20);
  expect(reflowToolOutput(lines)).toBe(lines);
});

test('hostile output is highlighted in reasonable time', () => {
  const cost = processorTimeOf(() => {
    // Long runs of characters that the patterns look for would expose heavy backtracking. The
    // limit covers all the pieces together.
    for (const piece of ['-', ' ', 'a/', '&', '"', '$ ', 'a.', '{ ']) highlightToolOutput(piece.repeat(100_000), false);
  });
  expect(cost).toBeLessThan(5000);
});

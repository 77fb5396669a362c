import { expect, test } from 'vitest';
import { buildNotebookAskMessage, buildNotebookSourceBlocks, countUsedSources } from './buildNotebookAskMessage';

const sourceOf = (length: number, index = 0) => ({
  id: `s${index}`,
  file_name: 'a "b".md',
  extracted_text: 'x'.repeat(length),
});
const MARKER = '…[truncated for context budget]';

test('long sources are truncated, and sources beyond the total limit are left out', () => {
  const lengths = (sources: ReturnType<typeof sourceOf>[]) =>
    buildNotebookSourceBlocks(sources).map(({ text }) => [text.match(/x+/)?.[0].length, text.includes(MARKER)]);
  expect(lengths([50_000, 50_000, 0, 10].map(sourceOf))).toEqual([
    [24_000, true],
    [24_000, true],
    [10, false],
  ]);
  expect(buildNotebookSourceBlocks([{ id: 'picture', file_name: 'a.png', extracted_text: null }])).toEqual([]);
  const four = lengths(Array.from({ length: 5 }, () => sourceOf(50_000)));
  expect(four).toHaveLength(4);
  expect(four[3]?.[0]).toBeLessThan(24_000);
  const listed = Array.from({ length: 5 }, () => ({ ...sourceOf(0), char_count: 50_000 }));
  expect(countUsedSources(listed)).toBe(4);

  const emoji = buildNotebookSourceBlocks([{ ...sourceOf(0), extracted_text: `x${'😀'.repeat(12_000)}` }]);
  expect(emoji[0]?.text).toContain(`😀\n${MARKER}`);
});

test('pasted blocks follow the sources', () => {
  const paste = { id: 'p', lineCount: 1, charCount: 4, language: 'Text', start: 0, end: 4 };
  const blocks = [paste, { ...paste, id: 'outside', end: 99 }];
  const { content, pastedBlocks } = buildNotebookAskMessage('text\n\n why? ', [sourceOf(3)], blocks);
  expect(pastedBlocks?.map(({ start, end }) => content.slice(start, end))).toEqual([
    '<notebook-source title="a \\"b\\".md">\nxxx\n</notebook-source>',
    'text',
  ]);
  expect(buildNotebookAskMessage(' why? ', []).content).toBe('why?');
});

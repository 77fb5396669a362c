/*
 * Runs `describeToolInput` on a table of cases, each with a title, a category, the parsed
 * arguments and the expected presentation. The labels are compared as English text, so the English
 * translations must be active.
 */
import { expect, test } from 'vitest';
import { describeToolInput } from './describeToolInput';

/**
 * `mono` defaults to true, as in the code under test, so only values in the normal font need a
 * `false`.
 */
const rows = (...pairs: [label: string, value: string, mono?: boolean][]) => ({
  type: 'rows',
  rows: pairs.map(([label, value, mono = true]) => ({ label, value, mono })),
});

// In the last case, the null `b` takes no place, so `h` is still the sixth row and `i` is dropped.
// The 121 characters of `a` are one over the limit.
test.each([
  [
    'a command with its folder and time limit',
    'shell',
    { command: 'ls -la', cwd: '/tmp', timeout_ms: 30_000 },
    { type: 'shell', command: 'ls -la', cwd: '/tmp', timeoutMs: 30_000 },
  ],
  ['a shell call without a command', 'shell', { type: 'read_file', path: 'a.ts' }, rows(['Path', 'a.ts'])],
  [
    'lines of a file',
    'mcp',
    { type: 'read_file', path: ' a.ts ', start_line: 10, end_line: 20 },
    rows(['Path', 'a.ts'], ['Lines', '10-20']),
  ],
  [
    'a replacement',
    'file_edit',
    { type: 'replace_in_file', path: 'a', old_text: 'b' },
    rows(['Path', 'a'], ['Edit', 'In-place replace', false]),
  ],
  ['a search', 'web_search', { q: 'weather' }, rows(['Query', 'weather', false])],
  ['a search without valid JSON', 'web_search', undefined, rows(['Query', '', false])],
  ['unreadable values as raw text', 'mcp', { a: null, b: [], c: '  ' }, { type: 'raw' }],
  ['a value that is not an object as raw text', 'mcp', 7, { type: 'raw' }],
  [
    'the first six values of any tool',
    'mcp',
    { a: 'x'.repeat(121), b: null, c: 3, d: true, e: [1, 2], f: { g: 1 }, h: 'last', i: 'too many' },
    rows(
      ['a', `${'x'.repeat(120)}…`, false],
      ['c', '3'],
      ['d', 'true'],
      ['e', '[2]'],
      ['f', '{…}'],
      ['h', 'last', false],
    ),
  ],
])('shows %s', (_what, category, value, presentation) => {
  expect(describeToolInput(category, value)).toEqual(presentation);
});

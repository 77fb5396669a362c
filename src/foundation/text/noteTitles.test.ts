import { describe, expect, test } from 'vitest';
import { extractNoteFirstTextLine, extractNoteTitleLine, stripMarkdownInline } from './noteTitles';

describe('the title of a note', () => {
  test.each([
    { rule: 'is a level-1 heading after other text', note: 'Intro\r\n\r\n# Plan\r\ntext', title: ['# Plan', 2, 2] },
    { rule: 'includes the underline of a heading', note: '\nPlan\n====\n', title: ['Plan', 1, 2] },
    { rule: 'skips an empty heading', note: '# \n\n- ![](x.png)\n- first', title: ['- first', 3, 3] },
    { rule: 'is a smaller heading if there is no other text', note: '## Part', title: ['## Part', 0, 0] },
  ])('$rule', ({ note, title }) => {
    const found = extractNoteTitleLine(note);
    expect([found?.line, found?.lineIndex, found?.endLineIndex]).toEqual(title);
  });

  test('is never taken from code', () => {
    const note = '```\n# comment\n```\n<!-- hidden -->';
    expect(extractNoteTitleLine(note)).toBeNull();
    expect(extractNoteFirstTextLine(note)).toBe('');
  });
});

test('the first text line may be a heading', () => {
  expect(extractNoteFirstTextLine('    code\n\n## Part\ntext')).toBe('## Part');
  expect(extractNoteFirstTextLine(`\`\`\`\n${'code\n'.repeat(1_000)}\`\`\`\n## Part`)).toBe('## Part');
});

test.each([
  ['> - **bold** [link](https://a.b) ![alt](c.png)', '- bold link alt'],
  ['## Title ##  ', 'Title'],
  ['[![badge](b.svg)](https://a.b) <!-- note -->x', 'badge x'],
  ['a [b](c', 'a [b](c'],
])('stripMarkdownInline of %j is %j', (line, text) => {
  expect(stripMarkdownInline(line)).toBe(text);
});

/*
 * Checks how pasted blocks are cut out of a message, and which text each kind of reader then gets:
 * models, people, memories and titles. The compose helper builds the content together with block
 * positions that match it, so that the cases can be written as lists of parts.
 */
import { expect, test } from 'vitest';
import type { PastedBlock, PastedBlockOrigin } from '../../foundation/records/pastedBlock';
import {
  questionText,
  splitPastedBlocks,
  stripProjectFileElements,
  userMessageDisplayText,
  userTextForMemory,
} from './pastedBlocks';
import { placeholderTitle, titleSources } from './titles';

/** Joins the parts as the composer does. A part with an origin becomes a pasted block. */
function compose(...parts: (string | [origin: PastedBlockOrigin, text: string, label?: string])[]) {
  const blocks: PastedBlock[] = [];
  let content = '';
  for (const part of parts) {
    if (content) content += '\n\n';
    // Measured after the separator is added, so that the block covers only its own text. A paste
    // of "log" before "Why?" covers 0 to 3, and the typed text starts at 5.
    const start = content.length;
    content += typeof part === 'string' ? part : part[1];
    if (typeof part !== 'string') {
      const [origin, text, label] = part;
      const facts = { id: `b${start}`, lineCount: 1, charCount: text.length, language: 'Text' };
      blocks.push({ ...facts, origin, label, start, end: content.length });
    }
  }
  return { content, blocks };
}

test('typed text is separated from pasted text', () => {
  const { content, blocks } = compose(['paste', 'long log'], 'Why does it fail?', ['paste', 'more'], 'Be brief.');
  const { pastes, visibleText } = splitPastedBlocks(content, blocks);
  expect(pastes.map((it) => it.text)).toEqual(['long log', 'more']);
  // The typed pieces are trimmed and joined again, so no gap remains where the second paste was.
  expect(visibleText).toBe('Why does it fail?\n\nBe brief.');
});

test('blocks that touch each other or exceed the text count as typed', () => {
  const { blocks } = compose(['paste', 'ab'], ['paste', 'cd']);
  // Moves the blocks to 0–2 and 2–4. A block must start after the end of the previous one, so the
  // second is invalid, and one invalid block makes the whole content count as typed.
  const touching = blocks.map((block, index) => ({ ...block, start: index * 2, end: index * 2 + 2 }));
  expect(splitPastedBlocks('abcd', touching)).toEqual({ pastes: [], visibleText: 'abcd' });
  expect(splitPastedBlocks('abc', touching).visibleText).toBe('abc');
});

// The readers differ in which blocks are hidden from them. The text of an image style is hidden
// from all four, and its label stands in except for memories, which get nothing. Sources of a
// notebook are left out of the question but kept for memories, while project files are left out of
// both. A question that is empty without its hidden blocks falls back to their labels, as with
// "Poems". The title prefers typed words to a paste.
test.each([
  {
    message: 'typed words after a paste',
    ...compose(['paste', 'log'], 'Why?'),
    shown: 'log\n\nWhy?',
    asked: 'log\n\nWhy?',
    remembered: 'log\n\nWhy?',
    title: 'Why?',
  },
  {
    message: 'a paste alone',
    ...compose(['paste', 'log']),
    shown: 'log',
    asked: 'log',
    remembered: 'log',
    title: 'log',
  },
  {
    message: 'an image style alone',
    ...compose(['image-style', 'In oil, 8k', 'Oil painting']),
    shown: 'Oil painting',
    asked: 'Oil painting',
    remembered: '',
    title: 'Oil painting',
  },
  {
    message: 'a project file',
    ...compose(['project-file', '<project-file name="a">x</project-file>'], 'Sum it up'),
    shown: '<project-file name="a">x</project-file>\n\nSum it up',
    asked: 'Sum it up',
    remembered: 'Sum it up',
    title: 'Sum it up',
  },
  {
    message: 'the sources of a notebook',
    ...compose(['notebook-source', 'Text of the book', 'book.pdf'], ['paste', 'log'], 'Why?'),
    shown: 'Text of the book\n\nlog\n\nWhy?',
    asked: 'log\n\nWhy?',
    remembered: 'Text of the book\n\nlog\n\nWhy?',
    title: 'Why?',
  },
  {
    message: 'a skill alone',
    ...compose(['skill', 'You are a poet', 'Poems']),
    shown: 'You are a poet',
    asked: 'Poems',
    remembered: 'You are a poet',
    title: 'You are a poet',
  },
])(
  '$message: the texts for models, for people, for memories and for the title',
  ({ content, blocks, shown, asked, remembered, title }) => {
    expect(userMessageDisplayText(content, blocks)).toBe(shown);
    expect(questionText({ content, pastedBlocks: blocks })).toBe(asked);
    expect(userTextForMemory(content, blocks)).toBe(remembered);
    expect(titleSources(content, blocks).titleSource).toBe(title);
  },
);

test('project file elements are removed, and an unclosed one with all the text after it', () => {
  // The tag matches in either case and with a space before its closing bracket. Only the ends of
  // the result are trimmed, so both spaces around the removed element remain.
  expect(stripProjectFileElements('a <PROJECT-FILE x="1">secret</project-file > b <project-file>c')).toBe('a  b');
});

test('a placeholder title is one line of at most 40 characters', () => {
  expect(placeholderTitle('  a\n b ')).toBe('a b');
  expect(placeholderTitle('x'.repeat(40))).toBe('x'.repeat(40));
  // The limit applies to the text before the ellipsis: 40 characters stay whole, while 41 become
  // 40 and the mark.
  expect(placeholderTitle('x'.repeat(41))).toBe(`${'x'.repeat(40)}…`);
});

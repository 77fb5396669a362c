/*
 * These tests fix the exact Markdown of a note made from a reply, the cases that give no note, the
 * list of sources and the derived title. One question and one answer serve as the base, and each
 * case spreads them into a variant, so the ids stay "q" and "a" throughout. The expected strings
 * include the escaping, so a change to the format shows up here first.
 */
import { expect, test } from 'vitest';
import { buildReplyNoteCapture, collectReplySources, noteTitleFromQuestion } from './buildReplyNoteCapture';
import { sampleMessage, sampleSearch } from './gallery/sampleMessages';

const question = sampleMessage({ id: 'q', role: 'user', content: 'Why the median?' });
const answer = sampleMessage({ id: 'a', content: 'Because.' });

test('a note contains the question, the answer, the attachments and the sources', () => {
  const picture = { id: 'p', fileName: 'my_file (1).png', mimeType: 'image/png', sizeBytes: 12_288, url: '' };
  const attachments = [{ ...picture, thumbnailBase64: null, width: 20, height: 10 }];
  const source = { url: 'https://a.b/c d', title: 'A *page*', domain: 'a.b', faviconUrl: null, snippet: null };
  const reply = { ...answer, contentBlocks: [sampleSearch({ sources: [source] })] };

  expect(buildReplyNoteCapture(reply, [{ ...question, attachments }, reply])).toEqual({
    preferredTitle: 'Why the median',
    sourceIdentity: 'chat-assistant:a',
    body: [
      '## Question\n\nWhy the median?',
      '## Answer\n\nBecause.',
      '## Attachments\n\n- **Question** — my\\_file \\(1\\)\\.png · image/png · 12 KB · 20×10',
      '## Sources\n\n- A \\*page\\* — <https://a.b/c%20d>',
    ].join('\n\n'),
  });
  // Without attachments and sources, their headings are left out too.
  expect(buildReplyNoteCapture(answer, [question, answer])?.body).toBe(
    '## Question\n\nWhy the median?\n\n## Answer\n\nBecause.',
  );
  // The reply was stopped inside bold text, so the note has to add the closing asterisks.
  const stopped = { ...answer, content: 'It is **surely', status: 'stopped' as const };
  expect(buildReplyNoteCapture(stopped, [question, stopped])?.body).toMatch(/It is \*\*surely\*\*$/);
  // Characters 0 to 8 of the content are "The book", which makes that part a pasted block. Only
  // "Why?" counts as typed, and a block from a notebook source isn't repeated in the note.
  const book = { id: 's', start: 0, end: 8, lineCount: 1, charCount: 8, language: 'Text', label: 'a.pdf' };
  const asked = {
    ...question,
    content: 'The book\n\nWhy?',
    pastedBlocks: [{ ...book, origin: 'notebook-source' as const }],
  };
  expect(buildReplyNoteCapture(answer, [asked, answer])).toMatchObject({
    preferredTitle: 'Why',
    body: '## Question\n\nWhy?\n\n## Answer\n\nBecause.',
  });
  expect(buildReplyNoteCapture(answer, [answer])).toBeNull();
  // The status comes from the reply that is passed in, although the list holds a complete message
  // with the same id.
  expect(buildReplyNoteCapture({ ...answer, status: 'error' }, [question, answer])).toBeNull();
});

test('lists a page once, even if the model only opened it', () => {
  const opened = { kind: 'browse' as const, status: 'done' as const, url: 'https://www.a.b/c' };
  expect(collectReplySources({ contentBlocks: [sampleSearch({ steps: [opened, opened], sources: [] })] })).toEqual([
    { url: 'https://www.a.b/c', title: 'a.b', domain: 'a.b', faviconUrl: null, snippet: null },
  ]);
});

// The third case has nothing left after its image is removed, so it gets the default title.
test.each([
  ['\n\n## See [the **page**](https://a.b)\nmore', 'See the page'],
  ['What is a/b: "c"?', 'What is a b c'],
  ['![](a.png)', 'Untitled'],
  ['Tell me about tea.', 'Tell me about tea'],
  ['x'.repeat(120), 'x'.repeat(96)],
])('the title of a note about %j is %j', (text, title) => {
  expect(noteTitleFromQuestion(text)).toBe(title);
});

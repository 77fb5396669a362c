import { expect, test } from 'vitest';
import type { Note, NoteFolder } from '../../notes/noteRecords';
import { findNotes } from './findNotes';

const folders = [
  { id: 'inbox', kind: 'inbox', name: 'Inbox', parentId: null },
  { id: 'a', kind: 'custom', name: 'Food', parentId: null },
  { id: 'b', kind: 'custom', name: 'Cheese', parentId: 'a' },
] as NoteFolder[];
const noteOf = (id: string, title: string, body: string, more: Partial<Note> = {}) =>
  ({ id, title, body, folderId: 'b', deletedAt: null, ...more }) as Note;

test('notes are found by title and text, and listed with their folder and the matching line', () => {
  const notes = [
    noteOf('1', 'Raclette', '- **Melts** at 60 °C'),
    noteOf('2', '', '# Cheese\n\n- RACLETTE again', { folderId: 'gone' }),
    noteOf('3', 'Raclette', '', { deletedAt: '2026-01-01' }),
    noteOf('4', 'Fondue', 'no match'),
  ];
  expect(findNotes({ notes, folders }, ' raclette ')).toEqual([
    { id: '1', title: 'Raclette', detail: 'Food / Cheese · Melts at 60 °C' },
    { id: '2', title: 'New note', detail: 'Inbox · RACLETTE again' },
  ]);
});

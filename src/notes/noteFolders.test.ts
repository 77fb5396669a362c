/*
 * Tests the folder tree with broken and very deep chains of parents. `foldersOf` turns a map from
 * id to parent id into a list with the inbox in front.
 */
import { expect, test } from 'vitest';
import { canMoveFolder, effectiveFolderParent, folderDescendants, folderPath } from './noteFolders';
import { type NoteFolder, newInbox } from './noteRecords';

function foldersOf(parents: Record<string, string | null>): NoteFolder[] {
  const inbox = newInbox('2026-01-01T00:00:00.000Z');
  return [
    inbox,
    ...Object.entries(parents).map(([id, parentId]) => ({ ...inbox, id, parentId, name: id, kind: 'custom' as const })),
  ];
}

test('folders in a cycle or below a missing folder have no parent', () => {
  const all = foldersOf({
    a: 'b',
    b: 'a',
    belowCircle: 'a',
    self: 'self',
    lost: 'gone',
    belowLost: 'lost',
    c: 'inbox',
    d: 'c',
  });
  // The inbox has no parent either, so the filter removes it along with the broken folders.
  const parents = all.map((folder) => [folder.id, effectiveFolderParent(folder, all)]);
  expect(parents.filter(([, parent]) => parent !== null)).toEqual([
    ['c', 'inbox'],
    ['d', 'c'],
  ]);
});

test('5,000 nested folders can be listed and moved', () => {
  // Level 0 has no parent and f1 lies in f0, so 4,999 folders are below f0, and the path to f4999
  // has 5,000 names.
  const chain = Object.fromEntries(
    Array.from({ length: 5_000 }, (_, level) => [`f${level}`, level ? `f${level - 1}` : null]),
  );
  const all = foldersOf(chain);
  expect(folderDescendants(all, 'f0')).toHaveLength(4_999);
  expect(folderPath(all, 'f4999', ({ name }) => name)).toHaveLength(5_000);
  expect([canMoveFolder(all, 'f0', 'f4999'), canMoveFolder(all, 'f4999', 'f0')]).toEqual([false, true]);
});

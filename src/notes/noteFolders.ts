import { compareTexts } from '../foundation/text/compareTexts';
import { INBOX_FOLDER_ID, type Note, type NoteFolder } from './noteRecords';
import { uniqueNoteTitle } from './noteTitleRules';

/** The parent that counts: none when the stored one is gone or lies below the folder itself. */
export function effectiveFolderParent(folder: NoteFolder, all: readonly NoteFolder[]): string | null {
  if (folder.id === INBOX_FOLDER_ID) return null;
  const met = new Set([folder.id]);
  for (let id = folder.parentId; id !== null; ) {
    const parent = all.find((it) => it.id === id);
    if (!parent || met.has(id)) return null;
    met.add(id);
    id = id === INBOX_FOLDER_ID ? null : parent.parentId;
  }
  return folder.parentId;
}

/** Everything below the folder. */
export function folderDescendants(all: readonly NoteFolder[], id: string): NoteFolder[] {
  const children = all.filter((folder) => effectiveFolderParent(folder, all) === id);
  return children.flatMap((child) => [child, ...folderDescendants(all, child.id)]);
}

export function canMoveFolder(all: readonly NoteFolder[], id: string, target: string | null): boolean {
  if (all.find((folder) => folder.id === id)?.kind !== 'custom') return false;
  if (target === null) return true;
  const isKnown = all.some((folder) => folder.id === target);
  return target !== id && isKnown && !folderDescendants(all, id).some((folder) => folder.id === target);
}

/** From the top down to the folder itself. */
export function folderPath(all: readonly NoteFolder[], id: string, label: (folder: NoteFolder) => string): string[] {
  const folder = all.find((it) => it.id === id);
  if (!folder) return [];
  const parent = effectiveFolderParent(folder, all);
  return [...(parent === null ? [] : folderPath(all, parent, label)), label(folder)];
}

/** Moves everything, the deleted notes too. The oldest note keeps its title; the others get a number where it is taken. */
export function moveFolderNotes(notes: readonly Note[], from: string, to: string): Note[] {
  const taken = notes.filter((note) => note.folderId === to && !note.deletedAt).map(({ title }) => title);
  const titles = new Map<string, string>();
  const moving = notes.filter((note) => note.folderId === from && !note.deletedAt);
  for (const note of moving.sort(byAge)) {
    const title = uniqueNoteTitle(note.title, taken);
    taken.push(title);
    titles.set(note.id, title);
  }
  return notes.map((note) =>
    note.folderId === from ? { ...note, folderId: to, title: titles.get(note.id) ?? note.title } : note,
  );
}

const byAge = (a: Note, b: Note) => compareTexts(a.createdAt, b.createdAt) || compareTexts(a.id, b.id);

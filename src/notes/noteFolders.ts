import { compareTexts } from '../foundation/text/compareTexts';
import { INBOX_FOLDER_ID, type Note, type NoteFolder } from './noteRecords';
import { uniqueNoteTitle } from './noteTitleRules';

/** Returns the folder's parent, or null if the chain of its parents leads to a missing folder or back to itself. */
export function effectiveFolderParent(folder: NoteFolder, all: readonly NoteFolder[]): string | null {
  const { id, parentId } = folder;
  return id !== INBOX_FOLDER_ID && parentId !== null && treeOf(all).attached.has(parentId) ? parentId : null;
}

export function folderChildren(all: readonly NoteFolder[], id: string): readonly NoteFolder[] {
  return treeOf(all).children.get(id) ?? [];
}

/** Returns all folders inside this one, at any depth. */
export function folderDescendants(all: readonly NoteFolder[], id: string): NoteFolder[] {
  const descendants = [...folderChildren(all, id)];
  // The loop also visits the folders that it adds.
  for (const folder of descendants) descendants.push(...folderChildren(all, folder.id));
  return descendants;
}

export function canMoveFolder(all: readonly NoteFolder[], id: string, target: string | null): boolean {
  if (all.find((folder) => folder.id === id)?.kind !== 'custom') return false;
  if (target === null) return true;
  const way = ancestry(all, target);
  return way.length > 0 && !way.some((folder) => folder.id === id);
}

/** Returns the labels from the top-level folder down to the folder itself. */
export function folderPath(all: readonly NoteFolder[], id: string, label: (folder: NoteFolder) => string): string[] {
  return ancestry(all, id).map(label).reverse();
}

/** Returns the folder, its parent, and so on up to the top level. */
function ancestry(all: readonly NoteFolder[], id: string): NoteFolder[] {
  const { byId } = treeOf(all);
  const way: NoteFolder[] = [];
  for (let folder = byId.get(id); folder; ) {
    way.push(folder);
    const parentId = effectiveFolderParent(folder, all);
    folder = parentId === null ? undefined : byId.get(parentId);
  }
  return way;
}

interface FolderTree {
  byId: Map<string, NoteFolder>;
  /** The folders whose chain of parents ends at the top level, not at a missing folder or in a cycle. */
  attached: Set<string>;
  children: Map<string, NoteFolder[]>;
}

const trees = new WeakMap<readonly NoteFolder[], FolderTree>();

/** Memoized for each list, because the tree is needed for every folder, and hundreds may be nested. */
function treeOf(all: readonly NoteFolder[]): FolderTree {
  const known = trees.get(all);
  if (known) return known;
  const byId = new Map(all.map((folder) => [folder.id, folder]));
  const tree: FolderTree = { byId, attached: findAttached(byId), children: new Map() };
  trees.set(all, tree);
  for (const folder of all) {
    const parentId = effectiveFolderParent(folder, all);
    if (parentId === null) continue;
    const siblings = tree.children.get(parentId);
    if (siblings) siblings.push(folder);
    else tree.children.set(parentId, [folder]);
  }
  return tree;
}

function findAttached(byId: ReadonlyMap<string, NoteFolder>): Set<string> {
  const attached = new Set<string>();
  const met = new Set<string>();
  for (const start of byId.keys()) {
    const way: string[] = [];
    let id: string | null = start;
    while (id !== null && byId.has(id) && !met.has(id)) {
      met.add(id);
      way.push(id);
      id = id === INBOX_FOLDER_ID ? null : (byId.get(id)?.parentId ?? null);
    }
    // This chain ended at the top level, or at a folder that leads there. All others end at a missing folder or in a
    // cycle.
    if (id === null || attached.has(id)) for (const step of way) attached.add(step);
  }
  return attached;
}

/**
 * Moves all notes of a folder, even deleted ones. A title that is taken gets a number. If two of the notes have the
 * same title, the older one keeps it.
 */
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

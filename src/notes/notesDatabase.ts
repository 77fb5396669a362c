import { createRecordStore } from '../foundation/device/createRecordStore';
import type { Note, NoteFolder, NotesContent } from './noteRecords';
import { parseNotesSnapshot } from './noteSnapshot';

/** The record under the account's own key. Each note has a further record. */
interface Head {
  id: string;
  /** Grows with each change. */
  number: number;
  folders: NoteFolder[];
  /** All notes in one text, as they were kept at first. */
  text?: string;
}

interface StoredNote {
  id: string;
  note: Note;
}

/** How many notes are read at once: one answer of the browser has to hold them. */
const PAGE_SIZE = 200;

/**
 * The notes of one account in a database of the browser, which has room for hundreds of megabytes and is on the disk at
 * once. Writes only what has changed, so that a change costs the same however many notes there are.
 */
export function openNotesDatabase(key: string) {
  const store = createRecordStore({
    database: 'quorvanel-notes-copies',
    store: 'copies',
    unavailable: 'The database of the notes is unavailable',
    staysOpen: true,
  });
  const recordId = (noteId: string) => `${key}\n${noteId}`;
  const lastId = recordId('\uffff');
  /** What the database holds: null for a note of which that is uncertain, and for everything until it is known. */
  let held: Map<string, Note | null> | null = null;
  let latest = 0;

  async function writeChanges(known: Map<string, Note | null>, { folders, notes }: NotesContent, number: number) {
    const ids = new Set(notes.map(({ id }) => id));
    const changed = notes.filter((note) => known.get(note.id) !== note);
    const gone = [...known.keys()].filter((id) => !ids.has(id));
    // The next change may come before this one has ended, and is written after it.
    for (const note of changed) known.set(note.id, note);
    for (const id of gone) known.delete(id);
    try {
      await store.write((records) =>
        Promise.all([
          ...gone.map((id) => records.delete(recordId(id))),
          ...changed.map((note) => records.put({ id: recordId(note.id), note })),
          records.put({ id: key, number, folders }),
        ]),
      );
    } catch (error) {
      for (const id of [...changed.map((note) => note.id), ...gone]) known.set(id, null);
      throw error;
    }
  }

  async function writeAll({ folders, notes }: NotesContent, number: number) {
    await store.write(async (records) => {
      const head = (await records.get(key)) as Head | undefined;
      if (head && head.number >= number) throw new Error('The database holds later notes, which could not be read');
      await records.delete(IDBKeyRange.bound(recordId(''), lastId));
      await Promise.all(notes.map((note) => records.put({ id: recordId(note.id), note })));
      await records.put({ id: key, number, folders });
    });
    // Otherwise a later change is on its way, which is written whole as well.
    if (latest === number) setHeld(notes);
  }

  /** These notes are what it holds. */
  function setHeld(notes: readonly Note[]): void {
    held = new Map(notes.map((note) => [note.id, note]));
  }

  return {
    /** What it holds, if that is later than the change with this number. */
    async readLater(number: number): Promise<(NotesContent & { number: number }) | null> {
      return store.read(async (records) => {
        const head = (await records.get(key)) as Head | undefined;
        if (!head || head.number <= number) return null;
        if (head.text !== undefined) return { ...parseNotesSnapshot(head.text), number: head.number };
        const notes: Note[] = [];
        for (let after = recordId(''); ; ) {
          const page = (await records.getAll(IDBKeyRange.bound(after, lastId, true), PAGE_SIZE)) as StoredNote[];
          for (const { note } of page) notes.push(note);
          const last = page.at(-1);
          if (!last) return { folders: head.folders, notes, number: head.number };
          after = last.id;
        }
      });
    },

    setHeld,

    async write({ folders, notes }: NotesContent, number: number): Promise<void> {
      latest = number;
      if (held) await writeChanges(held, { folders, notes }, number);
      else await writeAll({ folders, notes }, number);
    },

    /** Keeps a text beside the notes. */
    async keepText(id: string, text: string): Promise<void> {
      await store.write((records) => records.put({ id: `${key}\r${id}`, text }));
    },
  };
}

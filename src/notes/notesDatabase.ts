import { createRecordStore } from '../foundation/device/createRecordStore';
import type { Note, NoteFolder, NotesContent } from './noteRecords';
import { parseNotesSnapshot } from './noteSnapshot';

/** The main record of an account, stored under its key. Each note has its own record. */
interface Head {
  id: string;
  /** The number of the last change. */
  number: number;
  folders: NoteFolder[];
  /** All notes as JSON, in the format of earlier versions. */
  text?: string;
}

interface StoredNote {
  id: string;
  note: Note;
}

/** How many notes are read at once, because the browser has to hold a whole result in memory. */
const PAGE_SIZE = 200;

/**
 * The notes of one account in IndexedDB, which has room for hundreds of megabytes and writes to the disk at once.
 * Writes only what has changed, so that a change costs the same with any number of notes.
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
  /**
   * What the database contains. A note is null if that is uncertain, because its write failed. The whole map is null
   * until its content is known.
   */
  let held: Map<string, Note | null> | null = null;
  let latest = 0;

  async function writeChanges(known: Map<string, Note | null>, { folders, notes }: NotesContent, number: number) {
    const ids = new Set(notes.map(({ id }) => id));
    const changed = notes.filter((note) => known.get(note.id) !== note);
    const gone = [...known.keys()].filter((id) => !ids.has(id));
    // Updated before the write, because the next change may come before this one has ended, and is written after it.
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
    // If a later change is already waiting, it writes all notes again, and `held` is set after that.
    if (latest === number) setHeld(notes);
  }

  /** Call this with the notes that the database contains. */
  function setHeld(notes: readonly Note[]): void {
    held = new Map(notes.map((note) => [note.id, note]));
  }

  return {
    /** Returns the stored notes if they are newer than the change with this number, or else null. */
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

    /** Stores a text beside the notes, such as notes that can't be read. */
    async keepText(id: string, text: string): Promise<void> {
      await store.write((records) => records.put({ id: `${key}\r${id}`, text }));
    },
  };
}

import { createRecordStore } from '../foundation/device/createRecordStore';
import { isReadableNote, type Note } from './noteRecords';

/** Not the notes' own database, which takes nothing in until it is read: a hundred million characters take seconds. */
const store = createRecordStore({
  database: 'quorvanel-early-notes',
  store: 'notes',
  unavailable: 'The database of the early notes is unavailable',
});

/** A write-ahead log: what an account writes before its notes are loaded, so that the end of the app doesn't take it. */
export const earlyNotes = {
  async keep(scope: string, note: Note): Promise<void> {
    await store.write((records) => records.put({ id: `${scope}\n${note.id}`, note }));
  },

  async read(scope: string): Promise<Note[]> {
    const kept = (await store.read((records) => records.getAll(keysOf(scope)))) as { note: Note }[];
    return kept.map(({ note }) => note).filter(isReadableNote);
  },

  async forget(scope: string): Promise<void> {
    await store.write((records) => records.delete(keysOf(scope)));
  },
};

const keysOf = (scope: string) => IDBKeyRange.bound(`${scope}\n`, `${scope}\n\uffff`);

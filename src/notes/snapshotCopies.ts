import { createRecordStore } from '../foundation/device/createRecordStore';

interface SnapshotCopy {
  /** The storage key of the snapshot. */
  id: string;
  /** Grows with each snapshot that is written. */
  number: number;
  text: string;
}

/**
 * The browser takes its time to bring its local storage to the disk: minutes, once the notes have some size. Its databases
 * are written at once, so a copy lies there for the case that the app ends before.
 */
const copies = createRecordStore({
  database: 'quorvanel-notes-copies',
  store: 'copies',
  unavailable: 'Copies of the notes are unavailable',
});

const waiting = new Map<string, SnapshotCopy>();
let isWriting = false;

/** A copy that has to wait gives way to the next one. */
export async function keepSnapshotCopy(copy: SnapshotCopy): Promise<void> {
  waiting.set(copy.id, copy);
  if (isWriting) return;
  isWriting = true;
  try {
    // Also takes what comes in meanwhile.
    for (const [id, next] of waiting) {
      waiting.delete(id);
      await copies.write((records) => records.put(next));
    }
  } catch (error) {
    console.warn('[notes] The copy could not be written:', error);
  }
  isWriting = false;
}

/** The copy under this key, if it is later than the snapshot with this number. */
export async function readLaterCopy(id: string, number: number): Promise<SnapshotCopy | null> {
  try {
    const copy = (await copies.read((records) => records.get(id))) as SnapshotCopy | undefined;
    return copy && copy.number > number ? copy : null;
  } catch (error) {
    console.warn('[notes] The copy could not be read:', error);
    return null;
  }
}

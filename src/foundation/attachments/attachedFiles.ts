import { signedInUserId } from '../account/signedInUserId';
import { createRecordStore } from '../device/createRecordStore';

interface AttachedFile {
  id: string;
  content: Blob;
  keptAt: number;
  /** All accounts of the data folder share this store. Copies of earlier versions have no account. */
  accountId?: string | null;
}

/**
 * After a crash, a message sent just before it takes its files from here. That can be much later, when its conversation
 * is next opened.
 */
const LONGEST_STAY_MS = 30 * 24 * 3_600_000;

const files = createRecordStore({
  database: 'quorvanel-attached-files',
  store: 'files',
  unavailable: 'Copies of attached files are unavailable',
});

/** The files that should have a copy. This can change while the content of one is still being read. */
const wanted = new Set<string>();

/**
 * Stores a copy of an attachment on the disk, under its id, until its message has been stored with it. Returns the
 * copy, because the user may change or move the original. Returns null if there is no space for a copy, or if it was
 * deleted before `content` was there.
 */
export async function keepAttachedFile(id: string, content: Blob | Promise<Blob>): Promise<Blob | null> {
  wanted.add(id);
  try {
    const source = await content;
    if (!wanted.has(id)) return null;
    // Without the name of a `File`, which the browser would keep on the disk long after the copy is deleted.
    const unnamed = new Blob([source], { type: source.type });
    const file: AttachedFile = { id, content: unnamed, keptAt: Date.now(), accountId: signedInUserId() };
    await files.write((records) => records.put(file));
    return await readAttachedFile(id);
  } catch (error) {
    console.warn('[attachments] A file could not be copied:', error);
    return null;
  }
}

/** Returns null if there is no copy of the file. */
export async function readAttachedFile(id: string): Promise<Blob | null> {
  const file = await files.read((records) => records.get(id)).catch(() => undefined);
  return (file as AttachedFile | undefined)?.content ?? null;
}

export async function forgetAttachedFile(id: string): Promise<void> {
  wanted.delete(id);
  await files.write((records) => records.delete(id)).catch(ignore);
}

/** Deletes the account's copies that are older than 30 days. `isWanted` keeps those of drafts, which may be older. */
export async function forgetOldAttachedFiles(isWanted: (id: string) => boolean): Promise<void> {
  const oldest = Date.now() - LONGEST_STAY_MS;
  const ownId = signedInUserId();
  await files
    .write(async (records) => {
      for (let cursor = await records.openCursor(); cursor; cursor = await cursor.continue()) {
        const { id, keptAt, accountId = ownId } = cursor.value as AttachedFile;
        if (keptAt < oldest && accountId === ownId && !isWanted(id)) await cursor.delete();
      }
    })
    .catch(ignore);
}

/** If a copy can't be deleted now, `forgetOldAttachedFiles` deletes it later. */
const ignore = () => {};

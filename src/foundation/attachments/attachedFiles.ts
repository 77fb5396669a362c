import { createRecordStore } from '../device/createRecordStore';

interface AttachedFile {
  id: string;
  content: Blob;
  keptAt: number;
}

/** A message that was sent just before a crash takes its files from here when its conversation is opened again. */
const LONGEST_STAY_MS = 30 * 24 * 3_600_000;

const files = createRecordStore({
  database: 'quorvanel-attached-files',
  store: 'files',
  unavailable: 'Copies of attached files are unavailable',
});

/**
 * Copies the content of an attachment to the disk, under its id, until its message has been stored with it. Answers the
 * copy, because whoever attached the file may change it or move it away; null when there is no room for one.
 */
export async function keepAttachedFile(id: string, content: Blob): Promise<Blob | null> {
  try {
    const file: AttachedFile = { id, content, keptAt: Date.now() };
    await files.write((records) => records.put(file));
    return await readAttachedFile(id);
  } catch (error) {
    console.warn('[attachments] A file could not be copied:', error);
    return null;
  }
}

/** Null for a file that nobody has kept. */
export async function readAttachedFile(id: string): Promise<Blob | null> {
  const file = await files.read((records) => records.get(id)).catch(() => undefined);
  return (file as AttachedFile | undefined)?.content ?? null;
}

export async function forgetAttachedFile(id: string): Promise<void> {
  await files.write((records) => records.delete(id)).catch(ignore);
}

export async function forgetAllAttachedFiles(): Promise<void> {
  await files.write((records) => records.clear()).catch(ignore);
}

/** Removes what was left behind long ago. Drafts may be older. */
export async function forgetOldAttachedFiles(isWanted: (id: string) => boolean): Promise<void> {
  const oldest = Date.now() - LONGEST_STAY_MS;
  await files
    .write(async (records) => {
      for (let cursor = await records.openCursor(); cursor; cursor = await cursor.continue()) {
        const { id, keptAt } = cursor.value as AttachedFile;
        if (keptAt < oldest && !isWanted(id)) await cursor.delete();
      }
    })
    .catch(ignore);
}

/** A copy that can't be removed now is an old one some day. */
const ignore = () => {};

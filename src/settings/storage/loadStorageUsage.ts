/*
 * Adds up the user's files and images by walking the file list page by page, and combines the
 * result with the storage quota. The quota request starts first and runs alongside the list. An
 * unsuccessful quota reply only leaves `storage` null, whereas an unsuccessful first page gives up
 * the whole result.
 */
import { attachmentKind } from '../../../common/attachmentKind';
import { filesApi, type LibraryFile, type LibraryStorage } from '../../foundation/api/filesApi';

const STORAGE_LIST_PAGE_SIZE = 100;
/**
 * Ends the walk after 40 requests, so at 100 files each the tallies cover at most 4,000 files.
 */
const STORAGE_LIST_MAX_PAGES = 40;

export interface Tally {
  bytes: number;
  count: number;
}

export interface StorageUsage {
  /** Null if the cloud doesn't provide it. */
  storage: LibraryStorage | null;
  files: Tally;
  images: Tally;
}

/** Resolves to null if not even the first files can be listed. */
export async function loadStorageUsage(): Promise<StorageUsage | null> {
  const storage = filesApi.storage();
  const items: LibraryFile[] = [];
  let cursor: string | undefined;
  for (let page = 0; page < STORAGE_LIST_MAX_PAGES; page += 1) {
    const reply = await filesApi.list({ limit: STORAGE_LIST_PAGE_SIZE, cursor });
    if (!reply.success) {
      if (page === 0) return null;
      // The tallies then cover just the pages read so far.
      break;
    }
    items.push(...reply.data.items);
    cursor = reply.data.next_cursor ?? undefined;
    // Without a cursor, the next request would ask for the first page again and its files would
    // count twice.
    if (!reply.data.has_more || !cursor) break;
  }
  const reply = await storage;
  return {
    storage: reply.success ? (reply.data ?? null) : null,
    files: tallyOf(items.filter((file) => !isLibraryImage(file))),
    images: tallyOf(items.filter(isLibraryImage)),
  };
}

/**
 * Both tallies filter by this one test, so a file lands in exactly one of them. A thumbnail is
 * enough, whatever the MIME type says.
 */
const isLibraryImage = ({ mime_type: mimeType, thumbnail_url: thumbnail }: LibraryFile) =>
  attachmentKind(mimeType) === 'image' || thumbnail !== null;

/**
 * A missing size adds 0 bytes, but the file still counts.
 */
const tallyOf = (items: readonly LibraryFile[]): Tally => ({
  bytes: items.reduce((sum, { file_size: size }) => sum + (size || 0), 0),
  count: items.length,
});

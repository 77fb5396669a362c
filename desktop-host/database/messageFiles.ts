import type { Database } from 'better-sqlite3';
import type { AttachmentInput, AttachmentRow, FileContentPart, FilePart } from '../../common/bridge/bridgeTypes';
import { insertSql } from './rowChanges';

/** In base64, so that each part can be decoded by itself. */
const PART_LENGTH = 4 * 256 * 1024;

export const FILE_COLUMNS = Object.keys(toRow('', { id: '', file_name: '', mime_type: '', size_bytes: 0, url: '' }));

/** The files of the messages. Messages are stored first; the content of a local file follows in parts. */
export function createMessageFiles(db: Database) {
  const insert = db.prepare(insertSql('attachments', FILE_COLUMNS));
  // What has no address here still has its content in the row.
  const assignments = FILE_COLUMNS.filter((column) => !['id', 'message_id', 'url', 'created_at'].includes(column))
    .map((column) => `${column} = @${column}`)
    .join(', ');
  const overwrite = db.prepare(`
    UPDATE attachments SET ${assignments}, url = CASE WHEN @url = '' THEN url ELSE @url END
    WHERE message_id = @message_id AND id = @id
  `);
  const selectFiles = db.prepare<[string], { id: string; isUploaded: 0 | 1 }>(`
    SELECT id, octet_length(url) < 8192 AND (url LIKE 'http://%' OR url LIKE 'https://%') AS isUploaded
    FROM attachments WHERE message_id = ?
  `);
  const deleteFile = db.prepare('DELETE FROM attachments WHERE message_id = ? AND id = ?');
  const setUrl = db.prepare('UPDATE attachments SET url = ? WHERE message_id = ? AND id = ?');

  const selectUrl = db
    .prepare<[string, string], string>('SELECT url FROM attachments WHERE message_id = ? AND id = ?')
    .pluck();

  /** What has arrived of contents with more to follow. */
  const received = new Map<string, string[]>();
  /** The rest of contents that are being read. */
  const unread = new Map<string, string>();

  function add(messageId: string, files: readonly AttachmentInput[]): void {
    for (const file of files) insert.run(toRow(messageId, file));
  }

  return {
    add,

    /** Makes the files those of the list. */
    replace(messageId: string, files: readonly AttachmentInput[]): void {
      const ids = new Set(files.map(({ id }) => id));
      for (const { id } of selectFiles.all(messageId)) if (!ids.has(id)) deleteFile.run(messageId, id);
      for (const file of files) {
        const row = toRow(messageId, file);
        if (overwrite.run(row).changes === 0) insert.run(row);
      }
    },

    /**
     * Takes over the cloud's list. Files that never left this machine are unknown to the cloud, so its silence about them
     * means nothing, unless the list is complete.
     */
    takeRemote(messageId: string, files: readonly AttachmentInput[], isComplete: boolean): void {
      const stored = selectFiles.all(messageId);
      const ids = new Set(files.map(({ id }) => id));
      const gone = stored.filter(({ id, isUploaded }) => isComplete || (isUploaded && !ids.has(id)));
      for (const { id } of gone) deleteFile.run(messageId, id);
      const kept = new Set(stored.filter((file) => !gone.includes(file)).map(({ id }) => id));
      add(
        messageId,
        files.filter(({ id }) => !kept.has(id)),
      );
    },

    /** Answers the content of a file piece by piece. Nothing of one that was lost. */
    readPart({ messageId, fileId, isFirst }: { messageId: string; fileId: string; isFirst: boolean }): FileContentPart {
      const key = `${messageId} ${fileId}`;
      const content = isFirst ? toBase64(selectUrl.get(messageId, fileId) ?? '') : (unread.get(key) ?? '');
      const isLast = content.length <= PART_LENGTH;
      if (isLast) unread.delete(key);
      else unread.set(key, content.slice(PART_LENGTH));
      return { base64: content.slice(0, PART_LENGTH), isLast };
    },

    /** Stores the content of a file when its last part has arrived. A file that is gone by then needs none. */
    receivePart({ messageId, fileId, index, text, isLast }: FilePart): void {
      const key = `${messageId} ${fileId}`;
      const parts = index === 0 ? [] : (received.get(key) ?? []);
      received.delete(key);
      if (parts.length !== index) throw new Error(`[message-files] Part ${index} of ${fileId} came out of order`);
      parts.push(text);
      if (isLast) setUrl.run(parts.join(''), messageId, fileId);
      else received.set(key, parts);
    },
  };
}

function toRow(messageId: string, file: AttachmentInput): AttachmentRow {
  return {
    id: file.id,
    message_id: messageId,
    file_name: file.file_name,
    mime_type: file.mime_type,
    size_bytes: file.size_bytes,
    url: file.url,
    thumbnail_base64: file.thumbnail_base64 ?? null,
    created_at: file.created_at ?? new Date().toISOString(),
  };
}

/** The content of a `data:` address. */
function toBase64(url: string): string {
  const comma = url.indexOf(',');
  const content = url.slice(comma + 1);
  return url.slice(0, comma).endsWith(';base64')
    ? content
    : Buffer.from(decodeURIComponent(content)).toString('base64');
}

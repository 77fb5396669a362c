/*
 * Converts an image row from the server into the app's attachment record, marked as generated. A
 * missing thumbnail becomes null, whereas a width or height that is not a number is left out
 * entirely; 0 is kept.
 */
import type { Attachment } from '../records/attachment';

/** An image in the server's response to an image request. */
export interface GeneratedAttachmentRow {
  id: string;
  file_name: string;
  mime_type: string;
  file_size: number;
  url: string;
  thumbnail_url?: string | null;
  width?: number | null;
  height?: number | null;
}

export function generatedAttachmentFromServer(row: GeneratedAttachmentRow): Attachment {
  return {
    id: row.id,
    fileName: row.file_name,
    mimeType: row.mime_type,
    sizeBytes: row.file_size,
    url: row.url,
    thumbnailBase64: row.thumbnail_url ?? null,
    ...(typeof row.width === 'number' && { width: row.width }),
    ...(typeof row.height === 'number' && { height: row.height }),
    origin: 'generated',
  };
}

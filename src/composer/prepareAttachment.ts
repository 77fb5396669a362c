import type { Attachment } from '../foundation/records/attachment';

/** Reads a picked file into the record that travels with a message; rejects with a sentence for the user. */
export async function prepareAttachment(_file: File): Promise<Attachment> {
  throw new Error('prepareAttachment is not built yet');
}

/** The attachment as a user's message keeps it. */
export function toMessageAttachment(prepared: Attachment): Attachment {
  const { id, fileName, mimeType, sizeBytes, url, thumbnailBase64, width, height } = prepared;
  return {
    id,
    fileName,
    mimeType,
    sizeBytes,
    url,
    thumbnailBase64,
    ...(width !== undefined && { width }),
    ...(height !== undefined && { height }),
    origin: 'user',
  };
}

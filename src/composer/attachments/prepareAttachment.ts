import { attachmentKind } from '../../../common/attachmentKind';
import { DEFAULT_ATTACHMENT_BUDGET, normalizeMimeType } from '../../foundation/attachments/attachmentLimits';
import { createRandomId } from '../../foundation/ids';
import type { Attachment } from '../../foundation/records/attachment';
import { formatBytes } from '../../i18n/formatBytes';
import { t } from '../../i18n/translate';
import { makeThumbnail, reencodeImage } from './reencodeImage';

const MAX_ATTACHMENT_BYTES = DEFAULT_ATTACHMENT_BUDGET.perFileBytes;
/** People go on editing what they have attached, or move it away. Copies of larger files would fill the memory. */
const COPY_MAX_BYTES = 4 * 1024 * 1024;

/** Reads a picked file into the record that travels with a message; rejects with a sentence for the user. */
export async function prepareAttachment(file: File): Promise<Attachment> {
  if (file.size > MAX_ATTACHMENT_BYTES) {
    const maxSize = formatBytes(MAX_ATTACHMENT_BYTES);
    throw new Error(t('upload.error.file_too_large', { name: file.name, maxSize }));
  }
  const id = createRandomId();
  if (attachmentKind(file.type) !== 'image') {
    return {
      id,
      fileName: file.name,
      mimeType: normalizeMimeType(file.type),
      sizeBytes: file.size,
      url: URL.createObjectURL(await readContent(file)),
      thumbnailBase64: null,
    };
  }
  const { dataUrl, ...facts } = await reencodeImage(file);
  return { id, fileName: file.name, ...facts, url: dataUrl, thumbnailBase64: await makeThumbnail(dataUrl) };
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

async function readContent(file: File): Promise<Blob> {
  const isCopied = file.size <= COPY_MAX_BYTES;
  let bytes: ArrayBuffer;
  try {
    // A dropped folder looks like a file until it is read.
    bytes = await (isCopied ? file : file.slice(0, 1)).arrayBuffer();
  } catch {
    throw new Error(`"${file.name}" can't be read.`);
  }
  // No model takes it.
  if (bytes.byteLength === 0) throw new Error(`"${file.name}" is empty.`);
  return isCopied ? new Blob([bytes], { type: file.type }) : file;
}

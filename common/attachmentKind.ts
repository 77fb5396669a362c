/** What the app does with a file that travels with a message: show and send a picture, read a document, or only carry it. */
export type AttachmentKind = 'image' | 'pdf' | 'file';

/**
 * Pictures that the page can decode. Others, such as HEIC and TIFF, are files: no model takes them, and nothing here could
 * show them or turn them into a type that one takes.
 */
const IMAGE_MIME_TYPES = new Set([
  'image/png',
  'image/jpeg',
  'image/jpg',
  'image/gif',
  'image/webp',
  'image/svg+xml',
  'image/bmp',
  'image/avif',
]);

const UNKNOWN_MIME_TYPES = new Set(['', 'application/octet-stream']);

/** The one answer to "is it a picture?". Browsers often report no type for a PDF, so its name decides then. */
export function attachmentKind(mimeType: string, fileName = ''): AttachmentKind {
  const type = (mimeType.split(';', 1)[0] ?? '').trim().toLowerCase();
  if (IMAGE_MIME_TYPES.has(type)) return 'image';
  const isNamedPdf = UNKNOWN_MIME_TYPES.has(type) && /\.pdf\s*$/i.test(fileName);
  return type === 'application/pdf' || isNamedPdf ? 'pdf' : 'file';
}

/**
 * What the app does with an attached file: show and send it as an image, read it as a PDF, or only store it and pass it
 * on.
 */
export type AttachmentKind = 'image' | 'pdf' | 'file';

/**
 * Images that the page can decode. Others, such as HEIC and TIFF, count as files: no model accepts them, and the app
 * can neither show nor convert them.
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

/**
 * Returns the kind of a file. Use this everywhere to check for images. Browsers often report no type for a PDF, so its
 * name decides then.
 */
export function attachmentKind(mimeType: string, fileName = ''): AttachmentKind {
  const type = (mimeType.split(';', 1)[0] ?? '').trim().toLowerCase();
  if (IMAGE_MIME_TYPES.has(type)) return 'image';
  const isNamedPdf = UNKNOWN_MIME_TYPES.has(type) && /\.pdf\s*$/i.test(fileName);
  return type === 'application/pdf' || isNamedPdf ? 'pdf' : 'file';
}

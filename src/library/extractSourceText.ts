import { attachmentKind } from '../../common/attachmentKind';
import { cutText } from '../foundation/text/cutText';
import { decodeText } from '../i18n/decodeText';

type SourceKind = 'pdf' | 'image' | 'markdown';

/** In UTF-16 units. */
const MAX_EXTRACTED_TEXT_CHARS = 200_000;
const MAX_BYTES_PER_CHAR = 4;

const MARKDOWN_TYPES = new Set(['text/markdown', 'text/x-markdown', 'text/plain']);
const PROJECT_TEXT_TYPES = new Set([
  'application/json',
  'application/ld+json',
  'application/xml',
  'application/x-yaml',
]);
const PROJECT_TEXT_EXTENSIONS = new Set(
  (
    'c cc conf cpp cs css csv go graphql h hpp htm html ini java js json jsonl jsx kt kts log lua m mm php properties py ' +
    'rb rs rst scss sh sql swift tex toml ts tsv tsx vue xml yaml yml zsh'
  ).split(' '),
);

/** Returns how a notebook can use the file as a source, or null if it can't. */
export function detectSourceKind({ name, type }: File): SourceKind | null {
  const mimeType = type.toLowerCase();
  const fileName = name.toLowerCase();
  const kind = attachmentKind(mimeType, fileName);
  if (kind !== 'file') return kind;
  // Notebooks accept images of every type.
  if (mimeType.startsWith('image/')) return 'image';
  if (MARKDOWN_TYPES.has(mimeType)) return 'markdown';
  if (fileName.endsWith('.pdf')) return 'pdf';
  return /\.(?:md|markdown|txt)$/.test(fileName) ? 'markdown' : null;
}

/** Returns the file's text, or an empty string for images and unreadable files. */
export async function extractSourceText(file: File): Promise<string> {
  try {
    const kind = detectSourceKind(file);
    if (kind === 'markdown') return await readStart(file);
    if (kind !== 'pdf') return '';
    const { extractPdfText } = await import('./extractPdfText');
    return await extractPdfText(file, MAX_EXTRACTED_TEXT_CHARS);
  } catch (error) {
    console.warn('[notebooks] source text extraction failed:', file.name, error);
    return '';
  }
}

/** Like `extractSourceText`, but also reads code and data files, which notebooks don't accept. */
export async function extractProjectFileText(file: File): Promise<string> {
  if (detectSourceKind(file)) return extractSourceText(file);
  const mimeType = file.type.toLowerCase();
  const extension = file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase();
  const isText =
    mimeType.startsWith('text/') || PROJECT_TEXT_TYPES.has(mimeType) || PROJECT_TEXT_EXTENSIONS.has(extension);
  if (!isText) return '';
  try {
    return await readStart(file);
  } catch (error) {
    console.warn('[projects] file text extraction failed:', file.name, error);
    return '';
  }
}

/** Reads only the start of the file, which may be far larger than the text to keep. */
async function readStart(file: File): Promise<string> {
  const start = file.slice(0, MAX_EXTRACTED_TEXT_CHARS * MAX_BYTES_PER_CHAR);
  const text = decodeText(new Uint8Array(await start.arrayBuffer()), { isCut: start.size < file.size });
  return cutText(text, MAX_EXTRACTED_TEXT_CHARS);
}

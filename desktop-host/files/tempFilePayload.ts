import { isJsonObject } from '../../common/jsonObject';
import { plainName } from '../../common/plainName';
import { hasImageSignature } from './hasImageSignature';

export const TEMP_FILE_MAX_BYTES = 50 * 1024 * 1024;
const TEMP_FILE_NAME_MAX = 255;
const MIME_TYPE_MAX = 255;

/** What a temporary file is for: pasting it elsewhere, showing it in a page, or opening it in another program. */
export type TempFilePurpose = 'clipboard-copy' | 'renderer-stage' | 'native-preview';

export interface ValidatedTempFile {
  readonly bytes: Buffer;
  readonly displayFileName: string;
  /** The extension of the file on the disk: its own if other programs may open that type, otherwise "bin". */
  readonly physicalExtension: string;
  readonly mimeType?: string;
}

/** Types that may be opened in the system's default programs. None of them can be executed. */
const NATIVE_PREVIEW_EXTENSIONS = new Set(
  (
    'avif bmp csv doc docx flac gif heic jpeg jpg json jsonl m4a markdown md mov mp3 mp4 odp ods odt ogg pdf png ppt ' +
    'pptx rtf svg tsv txt wav webm webp xls xlsx xml yaml yml'
  ).split(' '),
);

const STAGE_IMAGE_TYPES = new Map([
  ['avif', 'image/avif'],
  ['bmp', 'image/bmp'],
  ['gif', 'image/gif'],
  ['jpeg', 'image/jpeg'],
  ['jpg', 'image/jpeg'],
  ['png', 'image/png'],
  ['webp', 'image/webp'],
]);

const MIME_TYPE_ALIASES = new Map([
  ['image/jpg', 'image/jpeg'],
  ['image/pjpeg', 'image/jpeg'],
  ['image/x-png', 'image/png'],
  ['image/x-bmp', 'image/bmp'],
  ['image/x-ms-bmp', 'image/bmp'],
]);

/** Returns a clean copy of a page's payload, or throws. */
export function validateTempFilePayload(payload: unknown, purpose: TempFilePurpose): ValidatedTempFile {
  if (!isJsonObject(payload)) throw new Error('Temporary file payload must be an object');
  const { buffer, fileName, mimeType } = payload;
  if (!Buffer.isBuffer(buffer)) throw new Error('Temporary file bytes must be an ArrayBuffer');
  if (buffer.length > TEMP_FILE_MAX_BYTES) throw new Error('Temporary file exceeds the 50 MB limit');
  const displayFileName = validateTempFileName(fileName);
  if (mimeType !== undefined && !isMimeType(mimeType)) throw new Error('Temporary file MIME type is invalid');

  const extension = fileExtensionOf(displayFileName);
  const isKnown = NATIVE_PREVIEW_EXTENSIONS.has(extension);
  if (purpose === 'native-preview' && !isKnown) throw new Error('This file type cannot be opened as a native preview');
  const file = { bytes: buffer, displayFileName, physicalExtension: isKnown ? extension : 'bin' };
  if (purpose !== 'renderer-stage') return { ...file, mimeType };

  const imageType = normalizeMimeType(mimeType ?? '');
  if (STAGE_IMAGE_TYPES.get(extension) !== imageType || !hasImageSignature(buffer, imageType)) {
    throw new Error('Only verified passive raster images can be staged');
  }
  return { ...file, mimeType: imageType };
}

/** Returns a file name that can't lead to another folder, or throws. */
export function validateTempFileName(value: unknown): string {
  if (typeof value !== 'string' || value.length > TEMP_FILE_NAME_MAX) {
    throw new Error('Temporary file name must be a string');
  }
  const name = plainName(value).normalize('NFC').trim();
  const isSafe = !['', '.', '..'].includes(name) && !/[/\\]/.test(name) && !hasControlCharacter(name);
  if (!isSafe || Buffer.byteLength(name) > TEMP_FILE_NAME_MAX) {
    throw new Error('Temporary file name must be a safe basename');
  }
  return name;
}

/** Returns the extension in lower case, or an empty string. */
export function fileExtensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : '';
}

function isMimeType(value: unknown): value is string {
  return typeof value === 'string' && value.length <= MIME_TYPE_MAX && !hasControlCharacter(value);
}

function normalizeMimeType(text: string): string {
  const [type = ''] = text.trim().toLowerCase().split(';');
  return MIME_TYPE_ALIASES.get(type) ?? type;
}

function hasControlCharacter(text: string): boolean {
  return [...text].some((character) => character < ' ' || character === '\x7f');
}

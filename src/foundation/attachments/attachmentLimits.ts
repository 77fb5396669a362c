import { attachmentKind } from '../../../common/attachmentKind';

const MEBIBYTE = 1024 * 1024;

export const CLOUD_ATTACHMENT_MAX_COUNT = 10;
/** In code points. */
export const CLOUD_ATTACHMENT_NAME_MAX = 255;
export const CLOUD_ATTACHMENT_MIME_MAX_BYTES = 100;
/** The characters between "data:" and the first comma. */
export const DATA_URL_HEADER_MAX = 1024;

export interface AttachmentByteLimits {
  perFileBytes: number;
  totalBytes: number;
}

export const CLOUD_REQUEST_ATTACHMENT_BUDGET: AttachmentByteLimits = {
  perFileBytes: 22 * MEBIBYTE,
  totalBytes: 22 * MEBIBYTE,
};
export const DEFAULT_ATTACHMENT_BUDGET: AttachmentByteLimits = {
  perFileBytes: 50 * MEBIBYTE,
  totalBytes: 50 * MEBIBYTE,
};

/**
 * In decimal megabytes, unlike the budgets. A single PDF must be smaller than this, all PDFs of a request may reach it.
 */
export const PDF_ATTACHMENT_MAX_BYTES = 50_000_000;
export const PDF_ATTACHMENTS_TOTAL_MAX_BYTES = 50_000_000;

const UNKNOWN_MIME_TYPE = 'application/octet-stream';

export function normalizeMimeType(mimeType: string): string {
  return mimeType.trim() || UNKNOWN_MIME_TYPE;
}

export function isPdfAttachment(attachment: { type: 'image' | 'file'; name: string }, mimeType: string): boolean {
  return attachment.type === 'file' && attachmentKind(mimeType, attachment.name) === 'pdf';
}

/** Changes the media type of a data URL and keeps its parameters. Returns any other string unchanged. */
export function withDataUrlMediaType(dataUrl: string, mediaType: string): string {
  const parts = splitDataUrl(dataUrl);
  if (!parts) return dataUrl;
  const oldType = parts.header.split(';', 1)[0] ?? '';
  if (oldType.trim().toLowerCase() === mediaType.toLowerCase()) return dataUrl;
  return `data:${mediaType}${parts.header.slice(oldType.length)},${parts.payload}`;
}

/**
 * Replaces the media type of a data URL from a `FileReader`, which may not recognize the file. Keeps only the encoding.
 */
export function setDataUrlMediaType(dataUrl: string, mediaType: string): string {
  const parts = splitDataUrl(dataUrl);
  if (!parts) throw new Error('Attachment conversion returned an invalid data URL');
  const encoding = /;base64/i.test(parts.header) ? ';base64' : '';
  return `data:${mediaType}${encoding},${parts.payload}`;
}

function splitDataUrl(url: string): { header: string; payload: string } | null {
  const comma = url.indexOf(',');
  if (comma < 0 || !/^data:/i.test(url)) return null;
  return { header: url.slice('data:'.length, comma), payload: url.slice(comma + 1) };
}

export function hasBase64Parameter(dataUrlHeader: string): boolean {
  return dataUrlHeader.split(';').some((part) => part.trim().toLowerCase() === 'base64');
}

/** Returns null if the header is missing or isn't a decimal integer. */
export function parseContentLength(header: string | null | undefined): number | null {
  if (!header || !/^\d+$/.test(header)) return null;
  const length = Number(header);
  return Number.isSafeInteger(length) ? length : null;
}

/** Counts elements (in a string: code points) up to the limit, so that a huge input is cheap. */
export function countUpTo(sequence: Iterable<unknown>, limit: number): number {
  let count = 0;
  for (const _ of sequence) {
    if (count >= limit) break;
    count += 1;
  }
  return count;
}

/** Returns the length in UTF-8 bytes. Stops counting once it reaches the limit. */
export function utf8LengthUpTo(text: string, limit: number): number {
  let length = 0;
  for (const character of text) {
    if (length >= limit) break;
    const codePoint = character.codePointAt(0) ?? 0;
    length += codePoint <= 0x7f ? 1 : codePoint <= 0x7ff ? 2 : codePoint <= 0xffff ? 3 : 4;
  }
  return length;
}

const BASE64_DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/** Returns the value of a character in the standard base64 alphabet, or -1. */
export function base64DigitValue(character: string): number {
  return character.length === 1 ? BASE64_DIGITS.indexOf(character) : -1;
}

export function isHexDigit(character: string): boolean {
  return /^[\da-f]$/i.test(character);
}

export function attachmentAbortError(): DOMException {
  return new DOMException('Cloud attachment materialization aborted', 'AbortError');
}

export function throwIfAborted(signal: AbortSignal | null | undefined): void {
  if (signal?.aborted) throw attachmentAbortError();
}

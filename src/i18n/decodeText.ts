import { getLocale } from './localeStore';

/** The usual encoding of text files that aren't Unicode, for each language. */
const LEGACY_ENCODINGS: Record<string, string> = {
  'zh-CN': 'gbk',
  'zh-TW': 'big5',
  ja: 'shift_jis',
  ko: 'euc-kr',
  ru: 'windows-1251',
};

/**
 * Encoding sniffing, as in browsers: uses the byte order mark, else UTF-8 if the text is valid, else the usual encoding
 * of the user's language. With `isCut`, the last character may be incomplete.
 */
export function decodeText(bytes: Uint8Array, { isCut = false } = {}): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: isCut });
  } catch {
    return new TextDecoder(LEGACY_ENCODINGS[getLocale()] ?? 'windows-1252').decode(bytes);
  }
}

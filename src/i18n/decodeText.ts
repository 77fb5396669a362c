import { getLocale } from './localeStore';

/** What text files are written in where these languages are spoken, when it isn't Unicode. */
const LEGACY_ENCODINGS: Record<string, string> = {
  'zh-CN': 'gbk',
  'zh-TW': 'big5',
  ja: 'shift_jis',
  ko: 'euc-kr',
  ru: 'windows-1251',
};

/**
 * Encoding sniffing, as browsers do it: the mark at the start decides, then whether it can be UTF-8, then the language. The
 * last character of a text that was cut may be incomplete.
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

// biome-ignore lint/suspicious/noControlCharactersInRegex: no file name may hold them
const FORBIDDEN_CHARACTERS = /[<>:"/\\|?*\u0000-\u001F]/g;
const MAX_LENGTH = 80;
const NOTHING_LEFT = 'snippet';

export function sanitizeFileNamePart(text: string): string {
  const name = text
    .replace(FORBIDDEN_CHARACTERS, '')
    .replace(/\s+/g, '-')
    .slice(0, MAX_LENGTH)
    // The cut may have gone through an emoji.
    .replace(/[\uD800-\uDBFF]$/, '');
  return name || NOTHING_LEFT;
}

const FORBIDDEN_CHARACTERS = /[\\/:*?"<>|]/g;
const MAX_LENGTH = 64;
const UNTITLED = 'conversation';

export function exportFileName(title: string, extension: string): string {
  const name = title
    .replace(FORBIDDEN_CHARACTERS, '')
    .trim()
    .replace(/\s+/g, '-')
    .slice(0, MAX_LENGTH)
    // The cut may have gone through an emoji.
    .replace(/[\uD800-\uDBFF]$/, '');
  return `${name || UNTITLED}.${extension}`;
}

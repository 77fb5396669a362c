/*
 * Turns any text into a part of a file name. Forbidden characters go first, so "GPT / 5" leaves
 * two spaces, which become one hyphen: "GPT-5".
 */
import { cutText } from '../../foundation/text/cutText';

// biome-ignore lint/suspicious/noControlCharactersInRegex: file names can't contain them
const FORBIDDEN_CHARACTERS = /[<>:"/\\|?*\u0000-\u001F]/g;
const MAX_LENGTH = 80;
const NOTHING_LEFT = 'snippet';

export function sanitizeFileNamePart(text: string): string {
  const name = text.replace(FORBIDDEN_CHARACTERS, '').replace(/\s+/g, '-');
  return cutText(name, MAX_LENGTH) || NOTHING_LEFT;
}

import { cutText } from '../../foundation/text/cutText';

const FORBIDDEN_CHARACTERS = /[\\/:*?"<>|]/g;
const MAX_LENGTH = 64;
const UNTITLED = 'conversation';

export function exportFileName(title: string, extension: string): string {
  const name = title.replace(FORBIDDEN_CHARACTERS, '').trim().replace(/\s+/g, '-');
  return `${cutText(name, MAX_LENGTH) || UNTITLED}.${extension}`;
}

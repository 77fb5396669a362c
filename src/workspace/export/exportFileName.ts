import { cutText } from '../../foundation/text/cutText';

/** Including control characters, such as the colour codes of a terminal. */
const FORBIDDEN_CHARACTERS = /[\\/:*?"<>|]|(?!\s)\p{Cc}/gu;
const MAX_LENGTH = 64;
const UNTITLED = 'conversation';

export function exportFileName(title: string, extension: string): string {
  const name = title.replace(FORBIDDEN_CHARACTERS, '').trim().replace(/\s+/g, '-');
  return `${cutText(name, MAX_LENGTH) || UNTITLED}.${extension}`;
}

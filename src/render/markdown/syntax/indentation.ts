export function isBlank(line: string): boolean {
  return !/\S/.test(line);
}

export function indentOf(line: string): number {
  let indent = 0;
  while (line.charCodeAt(indent) === 0x20) indent += 1;
  return indent;
}

/** Removes the given number of columns of white space from a line, or as many as it has. */
export function outdent(line: string, columns: number): string {
  let text = line;
  for (let left = columns; left > 0; ) {
    if (text.startsWith('\t')) text = `    ${text.slice(1)}`;
    if (!text.startsWith(' ')) break;
    text = text.slice(1);
    left -= 1;
  }
  return text;
}

/** Replaces tabs and other white space before and between the marks at the beginning of a line with spaces. */
export function alignIndentation(line: string): string {
  if (!/^[ >#+*\-\d.)]*[^\S ]/.test(line)) return line;
  let aligned = '';
  const start = /^(?:\s|>|(?:[-+*]|#{1,6}|\d{1,9}[.)])(?=\s))+/.exec(line)?.[0] ?? '';
  for (const character of start) {
    if (character === '\t') aligned += ' '.repeat(4 - (aligned.length % 4));
    else aligned += /\s/.test(character) ? ' ' : character;
  }
  return aligned + line.slice(start.length);
}

/** Keeps the spaces in file trees and after unusual bullets, where they show the structure. */
export function keepAlignment(line: string, indent: number): string {
  if (!/^[│├└•◦▪‣]/.test(line)) return line;
  return '\u00a0'.repeat(indent) + line.replace(/ {2,}/g, (spaces) => '\u00a0'.repeat(spaces.length));
}

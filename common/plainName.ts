const DIRECTION_MARKS = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/**
 * Returns the name of a file or a person without characters that change the writing direction. They can hide how a name
 * ends: "invoice\u202efdp.exe" looks like "invoiceexe.pdf".
 */
export function plainName(name: string): string {
  return name.replace(DIRECTION_MARKS, '');
}

const NAMES = ['file_name', 'fileName', 'display_name', 'displayName', 'sender_name'];
const MAY_HAVE_MARKS = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]|\\u(?:061c|200[ef]|202[a-e]|206[6-9])/i;

/**
 * Parses JSON in which other people may have chosen the names, and cleans these. Hardly any text has such a character,
 * so most are parsed without this extra work.
 */
export function parseWithPlainNames(text: string) {
  if (!MAY_HAVE_MARKS.test(text)) return JSON.parse(text);
  return JSON.parse(text, (key, value) =>
    NAMES.includes(key) && typeof value === 'string' ? plainName(value) : value,
  );
}

const DIRECTION_MARKS = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/**
 * The name of a file or a person as it is shown and saved. Characters that turn the writing around can hide how a name
 * ends: with one of them, "invoice\u202efdp.exe" reads as "invoiceexe.pdf".
 */
export function plainName(name: string): string {
  return name.replace(DIRECTION_MARKS, '');
}

const NAMES = ['file_name', 'fileName', 'display_name', 'displayName', 'sender_name'];
const MAY_HAVE_MARKS = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]|\\u(?:061c|200[ef]|202[a-e]|206[6-9])/i;

/** The JSON of an answer that may hold names which others chose. Hardly any has such a character, so most are read at once. */
export function parseWithPlainNames(text: string) {
  if (!MAY_HAVE_MARKS.test(text)) return JSON.parse(text);
  return JSON.parse(text, (key, value) =>
    NAMES.includes(key) && typeof value === 'string' ? plainName(value) : value,
  );
}

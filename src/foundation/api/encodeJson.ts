import { nextTask } from '../async/nextTask';
import { createRandomId } from '../ids';

/** A text of this length takes a few milliseconds to encode, and several times that on a busy machine. */
const PIECE_LENGTH = 256 * 1024;

/**
 * The JSON of a request's body. A file in it would block the page for seconds when it is encoded at once, so long texts
 * are encoded piece by piece, with time for everything else in between.
 */
export async function encodeJson(value: unknown): Promise<string | Blob> {
  const longTexts: string[] = [];
  const mark = createRandomId();
  const json = JSON.stringify(value, (_key, field) => {
    if (typeof field !== 'string' || field.length <= PIECE_LENGTH) return field;
    longTexts.push(field);
    return mark;
  });
  if (longTexts.length === 0) return json;

  const [start = '', ...rest] = json.split(mark);
  const parts: BlobPart[] = [start];
  for (const [index, text] of longTexts.entries()) parts.push(...(await encodeText(text)), rest[index] ?? '');
  return new Blob(parts);
}

async function encodeText(text: string): Promise<Blob[]> {
  const pieces: Blob[] = [];
  for (let start = 0; start < text.length; start += PIECE_LENGTH) {
    pieces.push(new Blob([JSON.stringify(text.slice(start, start + PIECE_LENGTH)).slice(1, -1)]));
    await nextTask();
  }
  return pieces;
}

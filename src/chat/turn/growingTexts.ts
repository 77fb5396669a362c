import { dbService } from '../../persistence/dbService';

/**
 * The setting with the number of pieces of each text. Each piece is a setting of its own, whose key begins like this.
 */
const TEXTS_SETTING = 'chat.unfinished-replies';
const PIECE_LENGTH = 8_000;

/** The pieces on the disk, by key. */
const stored = new Map<string, string>();

/** Reads the stored texts by id. Call this before the first write. */
export async function readGrowingTexts(): Promise<Record<string, string>> {
  const { settings } = dbService;
  const texts: Record<string, string> = {};
  for (const [id, count] of Object.entries(await settings.get<Record<string, unknown>>(TEXTS_SETTING, {}))) {
    // Earlier versions stored the whole value here.
    if (typeof count !== 'number') {
      texts[id] = JSON.stringify(count);
      stored.set(keyOf(id, 0), '');
      continue;
    }
    const keys = Array.from({ length: count }, (_, index) => keyOf(id, index));
    const pieces = await Promise.all(keys.map((key) => settings.get(key, '')));
    for (const [index, key] of keys.entries()) stored.set(key, pieces[index] ?? '');
    texts[id] = pieces.join('');
  }
  return texts;
}

/** Stores texts that grow at their end. Writes only the pieces that have changed, and deletes all other texts. */
export async function writeGrowingTexts(texts: Record<string, string>): Promise<void> {
  const { settings } = dbService;
  const pieces = new Map<string, string>();
  const counts: Record<string, number> = {};
  for (const [id, text] of Object.entries(texts)) {
    const parts = divide(text);
    for (const [index, part] of parts.entries()) pieces.set(keyOf(id, index), part);
    counts[id] = parts.length;
  }
  const changed = [...pieces].filter(([key, piece]) => stored.get(key) !== piece);
  const outdated = [...stored.keys()].filter((key) => !pieces.has(key));
  if (changed.length + outdated.length === 0) return;
  await settings.setMany({ ...Object.fromEntries(changed), [TEXTS_SETTING]: counts });
  for (const [key, piece] of changed) stored.set(key, piece);
  await Promise.all(outdated.map((key) => settings.delete(key).then(() => stored.delete(key))));
}

const keyOf = (id: string, index: number) => `${TEXTS_SETTING}:${id}:${index}`;

function divide(text: string): string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length; ) {
    const isInsideEmoji = /[\ud800-\udbff]/.test(text[start + PIECE_LENGTH - 1] ?? '');
    const end = start + PIECE_LENGTH + (isInsideEmoji ? 1 : 0);
    pieces.push(text.slice(start, end));
    start = end;
  }
  return pieces;
}

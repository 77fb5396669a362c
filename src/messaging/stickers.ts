import { fieldsOf } from '../../common/jsonObject';

export interface Sticker {
  pack_id: string;
  sticker_id: string;
  emoji: string;
}

const MASCOT = '🐤';

/** The names are part of the wire format. */
export const STICKER_CATALOG: readonly Sticker[] = [
  ['zibbo_wave', `👋${MASCOT}`],
  ['zibbo_love', `${MASCOT}💛`],
  ['zibbo_party', `🥳${MASCOT}`],
  ['zibbo_work', `${MASCOT}💻`],
  ['zibbo_idea', `${MASCOT}💡`],
  ['zibbo_rocket', `${MASCOT}🚀`],
  ['zibbo_ok', `👌${MASCOT}`],
  ['zibbo_sleep', `😴${MASCOT}`],
].map(([sticker_id = '', emoji = '']) => ({ pack_id: 'zibbo_starter_v1', sticker_id, emoji }));

export function isStickerId(value: unknown): value is string {
  return STICKER_CATALOG.some((sticker) => sticker.sticker_id === value);
}

/** Whether a received sticker is in the catalogue, with exactly the same fields. */
export function isValidSticker(value: unknown): value is Sticker {
  const candidate = fieldsOf(value);
  return STICKER_CATALOG.some(
    (sticker) =>
      sticker.sticker_id === candidate.sticker_id &&
      sticker.pack_id === candidate.pack_id &&
      sticker.emoji === candidate.emoji,
  );
}

/*
 * Checks message content from the outside in: the envelope, its parts, and then each payload by a
 * rule that the part's type and version pick. Rules take the value together with its path, so a
 * refusal names the exact place, such as `content.parts[0].payload.entities[0]`. Accepted content
 * comes back as the same object, now typed.
 */
import { isValidSticker } from '../stickers';
import {
  and,
  closedRecord,
  countCodePoints,
  distinct,
  exactly,
  jsonValue,
  list,
  nonEmptyText,
  nonNegativeInteger,
  oneOf,
  type Rule,
  record,
  refuse,
  rule,
  text,
  textOfLength,
  type ValueOf,
} from './wireRules';

const MAX_PARTS = 16;
const MAX_ENTITIES = 512;

const fallback = and(text, 'fallback exceeds 4096 code points', (value) => countCodePoints(value) <= 4096);

const entity = closedRecord({
  type: oneOf(['bold', 'italic', 'underline', 'strikethrough', 'spoiler', 'code'], 'unsupported rich-text entity type'),
  /** In bytes of the text in UTF-8, like `length`. */
  offset: nonNegativeInteger,
  length: nonNegativeInteger,
});
export type RichTextEntity = ValueOf<typeof entity>;

const richTextFields = closedRecord({
  text: textOfLength(1, 32_768),
  entities: list(entity, MAX_ENTITIES, `expected at most ${MAX_ENTITIES} entities`),
});
export type RichText = ValueOf<typeof richTextFields>;

/**
 * Entities count UTF-8 bytes, so the text is encoded before their ranges are tested, and both ends
 * must fall between characters. In `é`, which takes two bytes, offset 0 with length 2 passes,
 * while length 1 ends on the continuation byte 0xA9 and is refused.
 */
const richText: Rule<RichText> = (value, path) => {
  const checked = richTextFields(value, path);
  const bytes = new TextEncoder().encode(checked.text);
  // Continuation bytes begin with the bits 10.
  const isBoundary = (at: number) => at === bytes.length || (at < bytes.length && ((bytes[at] ?? 0) & 0xc0) !== 0x80);
  checked.entities.forEach(({ offset, length }, index) => {
    const end = offset + length;
    // The sum of two safe integers can itself be unsafe, so `end` is tested again. An empty range
    // is refused even where its offset is a valid boundary.
    if (length > 0 && Number.isSafeInteger(end) && isBoundary(offset) && isBoundary(end)) return;
    refuse(`${path}.entities[${index}]`, 'range must use non-empty UTF-8 scalar boundaries');
  });
  return checked;
};

const mediaIds = list(nonEmptyText, 10, 'expected 1-10 media ids', 1);
const media = record({ media_ids: distinct(mediaIds, 'duplicate media id', undefined, 'list') });
const sticker = rule('unknown built-in sticker identity', isValidSticker);

/** Payloads of other types and versions may be any JSON. The app shows the part's fallback text instead. */
const KNOWN_PAYLOADS = new Map<string, Rule<unknown>>([
  ['rich_text', richText],
  ['media', media],
  ['sticker', sticker],
]);

const partFields = record({
  id: nonEmptyText,
  type: nonEmptyText,
  version: rule<number>('expected positive version', (value) => Number.isSafeInteger(value) && (value as number) >= 1),
  fallback,
});
export type ImContentPart = ValueOf<typeof partFields> & { payload: unknown };

const part: Rule<ImContentPart> = (value, path) => {
  const checked = partFields(value, path) as ImContentPart;
  // The known rules cover version 1 only, so version 2 of `media` falls through to `jsonValue`,
  // just as an unknown type does.
  const check = (checked.version === 1 && KNOWN_PAYLOADS.get(checked.type)) || jsonValue;
  check(checked.payload, `${path}.payload`);
  return checked;
};

const envelope = record({
  schema_version: exactly(1, 'unsupported schema version'),
  fallback_text: fallback,
  parts: distinct(
    list(part, MAX_PARTS, `expected 1-${MAX_PARTS} content parts`, 1),
    'duplicate part id',
    ({ id }) => id,
  ),
});

/** The content of every message: its parts, and plain text for clients that don't know one of them. */
export type ImContent = ValueOf<typeof envelope>;

export function parseImContent(value: unknown, path = 'content'): ImContent {
  return envelope(value, path);
}

/*
 * Checks media metadata, the answer to an upload reservation and batches of access URLs. Record
 * rules check the single fields; the functions around them then test what spans several fields,
 * such as the pixel area, the pair of variants that the kind calls for, and the upload targets
 * that the state allows. A reservation checks its media through the same rule as `parseImMedia`,
 * so its later tests can rely on a valid kind and state.
 */
import {
  distinct,
  exactly,
  integerFrom,
  jsonObject,
  list,
  nullable,
  oneOf,
  type Rule,
  record,
  refuse,
  text,
  type ValueOf,
} from './wireRules';

const MAX_PIXELS = 100_000_000;

const variantName = oneOf(['original', 'preview', 'poster'], 'unsupported media variant');
const sizeBytes = integerFrom(1, 104_857_600);
const side = nullable(integerFrom(1, 32_768));
const durationMs = nullable(integerFrom(1, 86_400_000));

/**
 * Adds a limit on the area, which the limits on the single sides don't give: 32,768 × 32,768
 * passes both sides but is over a billion pixels. A side of null counts as 0, so media with an
 * unknown side passes. 20,000 × 5,000 is exactly the limit and is accepted.
 */
function withinPixelLimit<Value extends { width: number | null; height: number | null }>(
  inner: Rule<Value>,
): Rule<Value> {
  return (value, path) => {
    const checked = inner(value, path);
    if ((checked.width ?? 0) * (checked.height ?? 0) > MAX_PIXELS) {
      refuse(`${path}.width`, `dimensions exceed ${MAX_PIXELS} pixels`);
    }
    return checked;
  };
}

const variant = withinPixelLimit(
  record({
    variant: variantName,
    mime_type: text,
    size_bytes: sizeBytes,
    width: side,
    height: side,
    duration_ms: durationMs,
  }),
);

const mediaFields = withinPixelLimit(
  record({
    id: text,
    kind: oneOf(['image', 'video'], 'unsupported media kind'),
    state: oneOf(
      ['reserved', 'uploading', 'uploaded', 'processing', 'ready', 'quarantined', 'failed'],
      'unsupported media state',
    ),
    file_name: text,
    mime_type: text,
    size_bytes: sizeBytes,
    width: side,
    height: side,
    duration_ms: durationMs,
  }),
);

type ImMedia = ValueOf<typeof mediaFields> & { variants: ValueOf<typeof variant>[] };

const variants: Rule<ValueOf<typeof variant>[]> = (value, path) => {
  // A value that isn't an array skips this test and is left for `list` to refuse.
  if (Array.isArray(value) && value.length !== 2) refuse(path, 'expected exactly 2 variants');
  return distinct(list(variant), 'duplicate media variant', (it) => it.variant)(value, path);
};

export const media: Rule<ImMedia> = (value, path) => {
  // The cast runs ahead of the checks: `variants` isn't verified until the next line, so nothing
  // may read it in between.
  const checked = mediaFields(value, path) as ImMedia;
  variants(checked.variants, `${path}.variants`);
  const second = checked.kind === 'image' ? 'preview' : 'poster';
  if (!hasBoth(checked.variants, second)) refuse(`${path}.variants`, `${checked.kind} requires original and ${second}`);
  return checked;
};

/**
 * Tests presence only. Callers also require two entries with distinct variants, and together these
 * rules leave no room for a third variant, such as a poster on an image.
 */
function hasBoth(entries: { variant: string }[], second: string): boolean {
  return ['original', second].every((name) => entries.some((entry) => entry.variant === name));
}

/**
 * Keep these in the order that `sort()` gives, since the check compares them as one joined string
 * with the sorted names it received. The comparison is case-sensitive.
 */
const SIGNED_HEADERS = ['Cache-Control', 'Content-MD5', 'Content-Type', 'If-None-Match'];

/** Requires exactly four headers. All of them are part of the signature, so the upload has to send them unchanged. */
const signedHeaders: Rule<Record<string, string>> = (value, path) => {
  // The values are not known to be strings yet, despite the cast. The test for empty and
  // non-string values has to come before the tests of single headers.
  const headers = jsonObject(value, path) as Record<string, string>;
  const isComplete = Object.keys(headers).sort().join() === SIGNED_HEADERS.join();
  if (!isComplete || Object.values(headers).some((it) => typeof it !== 'string' || it === '')) {
    refuse(path, 'expected exactly the four signed upload headers');
  }
  if (headers['If-None-Match'] !== '*') refuse(path, 'expected write-once precondition');
  if (headers['Cache-Control'] !== 'private, max-age=31536000, immutable') refuse(path, 'unexpected cache policy');
  // 16 bytes in base64: 21 characters, one that carries only two bits, and the padding.
  if (!/^[A-Za-z0-9+/]{21}[AQgw]==$/.test(headers['Content-MD5'] ?? '')) {
    refuse(path, 'expected canonical base64 16-byte MD5');
  }
  return headers;
};

const uploadTarget = record({
  variant: variantName,
  method: exactly('PUT', 'expected PUT'),
  url: text,
  headers: signedHeaders,
});

const reservationFields = record({
  media,
  uploads: distinct(list(uploadTarget), 'duplicate upload variant', (it) => it.variant),
  expires_at: text,
});
type ImMediaReservation = ValueOf<typeof reservationFields>;

/**
 * The state decides what `uploads` may hold. Media that is `ready` has nothing left to upload, so
 * the list must be empty; `reserved` needs one target for each of its two variants. The other
 * states are valid for media elsewhere but are refused here.
 */
export function parseImMediaReservation(value: unknown, path = 'media_reservation'): ImMediaReservation {
  const checked = reservationFields(value, path);
  const { state, kind } = checked.media;
  if (state === 'ready') {
    if (checked.uploads.length > 0) refuse(`${path}.uploads`, 'ready replay requires zero upload targets');
  } else if (state === 'reserved') {
    const second = kind === 'image' ? 'preview' : 'poster';
    if (checked.uploads.length !== 2) refuse(`${path}.uploads`, 'reserved media requires two upload targets');
    if (!hasBoth(checked.uploads, second)) refuse(`${path}.uploads`, `expected original and ${second}`);
  } else {
    refuse(`${path}.media.state`, 'reservation response must be reserved or ready');
  }
  return checked;
}

const access = record({ media_id: text, variant: variantName, url: text, expires_at: text });
export type ImMediaAccess = ValueOf<typeof access>;

const accessBatch = record({ items: list(access, 50, 'expected at most 50 items') });

export function parseImMediaAccessBatch(value: unknown, path = 'media_access_batch'): { items: ImMediaAccess[] } {
  return accessBatch(value, path);
}

export function parseImMedia(value: unknown, path = 'media'): ImMedia {
  return media(value, path);
}

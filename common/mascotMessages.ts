/*
 * Turns unknown values into typed messages by reading their fields through `fieldsOf`, so a value
 * that isn't an object fails like an object without fields. The parsers build on each other: an
 * activity state contains an update, and an update may contain a presentation. They share the
 * limits and lists below and the small type guards at the end. Text that breaks a rule is refused,
 * not repaired, except for the line breaks and outer white space of a question. `questionOf` does
 * repair, so it suits text that is still being prepared for sending.
 */
import type {
  DesktopZibboLayout,
  MascotActivity,
  MascotActivityTarget,
  MascotActivityUpdate,
  MascotPointerSample,
  MascotPresentation,
} from './bridge/bridgeTypes';
import { fieldsOf } from './jsonObject';
import { SUPPORTED_LOCALES } from './locales';

// Validates the messages between the main window, the host and the mascot's window, with the same rules on every side.
// Each function returns a clean copy, or null if the message is invalid.

export const MASCOT_SIZES = { small: 160, medium: 200, large: 240 } as const;
export const DEFAULT_MASCOT_SIZE = MASCOT_SIZES.small;
/**
 * Gives the sizes 160, 180, 200, 220 and 240.
 */
const MASCOT_SIZE_STEP = 20;

const TITLE_MAX_LENGTH = 72;
const DETAIL_MAX_LENGTH = 128;
const ID_MAX_LENGTH = 160;
const QUICK_ASK_MAX_LENGTH = 800;
const COORDINATE_MAX = 1_000_000;
const PET_OFFSET_MAX = 400;

const ACTIVITIES = ['ready', 'thinking', 'deep-thinking', 'executing', 'done', 'error', 'cancelled'] as const;
const INDICATORS = ['busy', 'waiting', 'paused', 'done', 'error', 'stopped'] as const;
/**
 * Looked up by mode, so a status is valid only together with its mode: "searching" for a chat,
 * "paused" for work.
 */
const STATUSES = {
  chat: ['waiting', 'thinking', 'searching', 'responding', 'creating-image', 'completed', 'failed', 'stopped'],
  work: [
    'preparing',
    'thinking',
    'running',
    'awaiting_approval',
    'paused',
    'stopping',
    'completed',
    'failed',
    'stopped',
    'interrupted',
  ],
} as const;

/** Control characters, and invisible ones that could make a title look like another. */
const UNSAFE = /[\p{Cc}\u200b-\u200f\u202a-\u202e\u2060-\u206f\ufeff]/u;
/** Questions may also contain line breaks, tabs and emoji that are joined from several. */
const UNSAFE_IN_QUESTION = /[^\P{Cc}\t\n]|[\u200b\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff]/gu;

export function parseDesktopZibboPresentation(value: unknown): MascotPresentation | null {
  const { conversationId, title, detail, indicator, mode, status } = fieldsOf(value);
  // Must come first, because `mode` selects the list of statuses below.
  if (mode !== 'chat' && mode !== 'work') return null;
  if (!isSafeText(conversationId, ID_MAX_LENGTH) || !isSafeText(title, TITLE_MAX_LENGTH)) return null;
  // A missing detail has to be null; undefined and an empty string are refused.
  if (detail !== null && !isSafeText(detail, DETAIL_MAX_LENGTH)) return null;
  if (!isOneOf(INDICATORS, indicator) || !isOneOf<string>(STATUSES[mode], status)) return null;
  return { conversationId, title, detail, indicator, mode, status };
}

export function parseDesktopZibboActivityUpdate(value: unknown): MascotActivityUpdate | null {
  const { activity, turnId, presentation } = fieldsOf(value);
  if (!isOneOf(ACTIVITIES, activity)) return null;
  const isTurnId = typeof turnId === 'string' && turnId.length >= 1 && turnId.length <= ID_MAX_LENGTH;
  // Both are constants, so TypeScript knows from here on that `turnId` is a string or null.
  if (turnId !== null && !isTurnId) return null;
  const shown = presentation === null ? null : parseDesktopZibboPresentation(presentation);
  // `shown` is also null when no presentation was sent, so this tells an invalid one from an
  // absent one.
  if (presentation !== null && !shown) return null;
  // The reverse isn't required: "thinking" may come without a turn and a presentation.
  if (activity === 'ready' && (turnId !== null || shown !== null)) return null;
  return { activity, turnId, presentation: shown };
}

export function parseDesktopZibboActivityState(value: unknown): MascotActivity | null {
  const update = parseDesktopZibboActivityUpdate(value);
  const { locale, revision, updatedAt } = fieldsOf(value);
  const locales = SUPPORTED_LOCALES.map(({ code }) => code);
  // The upper limit of Infinity leaves the time open, but Infinity itself is still refused as not
  // finite.
  if (!update || !isOneOf(locales, locale) || !isRevision(revision) || !isNumberWithin(updatedAt, 0, Infinity))
    return null;
  return { ...update, locale, revision, updatedAt };
}

export function parseDesktopZibboPointerSample(value: unknown): MascotPointerSample | null {
  const { inside, clientX, clientY } = fieldsOf(value);
  const isCoordinate = (it: unknown) => isNumberWithin(it, -COORDINATE_MAX, COORDINATE_MAX);
  // The coordinates are required even when the pointer is outside.
  if (typeof inside !== 'boolean' || !isCoordinate(clientX) || !isCoordinate(clientY)) return null;
  return { inside, clientX: clientX as number, clientY: clientY as number };
}

export function parseDesktopZibboLayout(value: unknown): DesktopZibboLayout | null {
  const { petOffsetX, petSize, revision } = fieldsOf(value);
  if (!isNumberWithin(petOffsetX, 0, PET_OFFSET_MAX) || !Number.isInteger(petOffsetX)) return null;
  // A whole number between the steps, such as 170, is fine here, unlike in `isDesktopZibboSize`.
  if (!isNumberWithin(petSize, MASCOT_SIZES.small, MASCOT_SIZES.large) || !Number.isInteger(petSize)) return null;
  return isRevision(revision) ? { petOffsetX, petSize, revision } : null;
}

export function parseDesktopZibboActivityTarget(value: unknown): MascotActivityTarget | null {
  const { conversationId, turnId } = fieldsOf(value);
  if (!isSafeText(conversationId, ID_MAX_LENGTH) || !isSafeText(turnId, ID_MAX_LENGTH)) return null;
  return { conversationId, turnId };
}

export function parseDesktopZibboQuickAsk(value: unknown): { text: string } | null {
  const { text } = fieldsOf(value);
  if (typeof text !== 'string') return null;
  // Has to precede the check below, which refuses a carriage return as a control character.
  const question = text.replace(/\r\n?/g, '\n').trim();
  // Counts code points, so an emoji joined from two others counts as 3. A question over the limit
  // is refused, not cut.
  const length = [...question].length;
  // `search` ignores the position that a regular expression with the `g` flag keeps between calls;
  // `test` would start from it.
  return length >= 1 && length <= QUICK_ASK_MAX_LENGTH && question.search(UNSAFE_IN_QUESTION) < 0
    ? { text: question }
    : null;
}

/**
 * Returns the part of a typed text that can be sent. Copied text often contains invisible characters, which the user
 * couldn't find.
 */
export function questionOf(text: string): string {
  // Trims last, because removing an invisible character can expose a space at the end. The result
  // may be empty or too long, which `parseDesktopZibboQuickAsk` refuses.
  return text.replace(UNSAFE_IN_QUESTION, '').trim();
}

export function isDesktopZibboSize(value: unknown): value is number {
  // For 180, the remainder of 20 / 20 is 0; for 170 it is 10. Fractions such as 160.5 fail too.
  return (
    isNumberWithin(value, MASCOT_SIZES.small, MASCOT_SIZES.large) &&
    (value - MASCOT_SIZES.small) % MASCOT_SIZE_STEP === 0
  );
}

function isSafeText(value: unknown, maxLength: number): value is string {
  // Compares with the trimmed text instead of trimming, so an accepted value can be used
  // unchanged.
  if (typeof value !== 'string' || value !== value.trim() || UNSAFE.test(value)) return false;
  const { length } = [...value];
  return length >= 1 && length <= maxLength;
}

function isOneOf<Value>(values: readonly Value[], value: unknown): value is Value {
  return values.includes(value as Value);
}

function isRevision(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}

/**
 * Both limits are included. Numeric strings and NaN are refused, since `Number.isFinite` converts
 * nothing.
 */
function isNumberWithin(value: unknown, min: number, max: number): value is number {
  return Number.isFinite(value) && (value as number) >= min && (value as number) <= max;
}

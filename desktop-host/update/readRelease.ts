import type { UpdateState } from '../../common/bridge/payloads';
import type { Release } from '../platform/platform';

const VERSION_MAX_LENGTH = 80;
const DATE_MAX_LENGTH = 80;
const NAME_MAX_LENGTH = 240;
const NOTES_MAX_LENGTH = 20_000;

/**
 * Returns the texts of a release that pages may show. The feed can't be trusted, so every text is cleaned and
 * shortened.
 */
export function readRelease({ version, name, notes, date }: Release): Partial<UpdateState> {
  const releaseDate = cleanText(date, DATE_MAX_LENGTH);
  return {
    availableVersion: cleanText(version, VERSION_MAX_LENGTH),
    releaseName: cleanText(name, NAME_MAX_LENGTH),
    releaseNotes: cleanText(Array.isArray(notes) ? joinNotes(notes) : notes, NOTES_MAX_LENGTH),
    releaseDate: releaseDate && !Number.isNaN(Date.parse(releaseDate)) ? releaseDate : undefined,
  };
}

function joinNotes(entries: { version?: string; note?: string }[]): string {
  return entries
    .flatMap((entry) => {
      const note = cleanText(entry.note, NOTES_MAX_LENGTH);
      if (!note) return [];
      const version = cleanText(entry.version, VERSION_MAX_LENGTH);
      return [version ? `${version}\n${note}` : note];
    })
    .join('\n\n');
}

function cleanText(value: unknown, maxLength: number): string | undefined {
  if (typeof value !== 'string') return undefined;
  const text = value.replace(/\r\n?/g, '\n').replace(/[^\P{Cc}\t\n\x80-\x9f]/gu, '');
  return text.trim().slice(0, maxLength) || undefined;
}

import { getLocale } from '../../i18n/localeStore';

const DAY_MS = 86_400_000;

const formats = new Map<string, Intl.DateTimeFormat>();

/**
 * Returns the time for a list row: the time of day within a day, the weekday within a week, and the date before that.
 */
export function formatListTime(iso: string, now = Date.now()): string {
  const time = Date.parse(iso);
  if (Number.isNaN(time)) return '';
  const options = formatFor(now - time);
  // Cached, because creating a format takes about a millisecond, and a long list needs one for each row.
  const key = [getLocale(), ...Object.keys(options)].join();
  const format = formats.get(key) ?? new Intl.DateTimeFormat(getLocale(), options);
  formats.set(key, format);
  return format.format(time);
}

function formatFor(age: number): Intl.DateTimeFormatOptions {
  if (age < DAY_MS) return { hour: '2-digit', minute: '2-digit' };
  if (age < 7 * DAY_MS) return { weekday: 'short' };
  return { month: 'short', day: 'numeric' };
}

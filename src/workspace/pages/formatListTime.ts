import { getLocale } from '../../i18n/localeStore';

const DAY_MS = 86_400_000;

/** The time of a list row: the hour within a day, the weekday within a week, the date before that. */
export function formatListTime(iso: string, now = Date.now()): string {
  const time = Date.parse(iso);
  if (Number.isNaN(time)) return '';
  const age = now - time;
  return new Intl.DateTimeFormat(getLocale(), formatFor(age)).format(time);
}

function formatFor(age: number): Intl.DateTimeFormatOptions {
  if (age < DAY_MS) return { hour: '2-digit', minute: '2-digit' };
  if (age < 7 * DAY_MS) return { weekday: 'short' };
  return { month: 'short', day: 'numeric' };
}

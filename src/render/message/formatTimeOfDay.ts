const formats = new Map<string, Intl.DateTimeFormat>();

/** Memoized: creating a format takes about a millisecond, and a long conversation would need one for each message. */
export function formatTimeOfDay(isoTime: string, locale: string): string {
  const format = formats.get(locale) ?? new Intl.DateTimeFormat(locale, { hour: 'numeric', minute: '2-digit' });
  formats.set(locale, format);
  return format.format(new Date(isoTime));
}

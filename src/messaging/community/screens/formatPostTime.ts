import { cloudNow } from '../../../foundation/api/cloudClock';
import { getLocale } from '../../../i18n/localeStore';
import { formatListTime } from '../../../workspace/pages/formatListTime';

const MINUTE_MS = 60_000;
const HOUR_MS = 3_600_000;

/** Returns how long ago the time was, or the date if that is more than a day. */
export function formatPostTime(iso: string, now = cloudNow()): string {
  const age = now - Date.parse(iso);
  if (!(age < 24 * HOUR_MS)) return formatListTime(iso, now);
  const [value, unit] = age < HOUR_MS ? [age / MINUTE_MS, 'minute'] : [age / HOUR_MS, 'hour'];
  const format = new Intl.NumberFormat(getLocale(), { style: 'unit', unit, unitDisplay: 'short' });
  return format.format(Math.max(1, Math.floor(value)));
}

import { getLocale } from './localeStore';

/** With this many decimals, in the way of the current language. `trimmed` leaves out those that are zero. */
export function formatDecimal(value: number, decimals: number, { trimmed = false } = {}): string {
  return value.toLocaleString(getLocale(), {
    minimumFractionDigits: trimmed ? 0 : decimals,
    maximumFractionDigits: decimals,
    useGrouping: false,
  });
}

import { getLocale } from './localeStore';

/**
 * Formats a number with this many decimals, by the rules of the current language. `trimmed` omits decimals that are
 * zero.
 */
export function formatDecimal(value: number, decimals: number, { trimmed = false } = {}): string {
  return value.toLocaleString(getLocale(), {
    minimumFractionDigits: trimmed ? 0 : decimals,
    maximumFractionDigits: decimals,
    useGrouping: false,
  });
}

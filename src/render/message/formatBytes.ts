/*
 * Writes a byte count in the largest unit that fits, up to GB: 1536 becomes 1.5 with KB.
 */
import { formatDecimal } from '../../i18n/formatDecimal';

const UNITS = ['B', 'KB', 'MB', 'GB'];

export function formatBytes(byteCount: number): string {
  // The logarithm of 0 is -Infinity, which would select no unit.
  if (byteCount === 0) return '0 B';
  const power = Math.min(Math.floor(Math.log(byteCount) / Math.log(1024)), UNITS.length - 1);
  const value = byteCount / 1024 ** power;
  return `${formatDecimal(value, power === 0 || value >= 10 ? 0 : 1)} ${UNITS[power]}`;
}

import { formatDecimal } from './formatDecimal';

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'] as const;

interface SizeOptions {
  /** Smaller numbers have a decimal, except for plain bytes. */
  decimalBelow?: number;
  /** Omits a decimal that is zero. */
  trimmed?: boolean;
  largestUnit?: (typeof UNITS)[number];
}

export function formatBytes(
  byteCount: number,
  { decimalBelow = 10, trimmed = false, largestUnit = 'GB' }: SizeOptions = {},
): string {
  let value = byteCount;
  let unit = 0;
  for (; value >= 1024 && UNITS[unit] !== largestUnit; unit += 1) value /= 1024;
  const decimals = unit > 0 && value < decimalBelow ? 1 : 0;
  return `${formatDecimal(value, decimals, { trimmed })} ${UNITS[unit]}`;
}

import { formatDecimal } from '../i18n/formatDecimal';

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'];

/** As lists show it; nothing counts as "0 MB". */
export function formatFileSize(byteCount: number | null | undefined): string {
  if (!byteCount || !(byteCount > 0)) return '0 MB';
  let value = byteCount;
  let unit = 0;
  for (; value >= 1024 && unit < UNITS.length - 1; unit += 1) value /= 1024;
  const decimals = unit === 0 || value >= 100 ? 0 : 1;
  return `${formatDecimal(value, decimals, { trimmed: true })} ${UNITS[unit]}`;
}

/** Where sizes are added up, nothing is nothing. */
export function formatStorageBytes(byteCount: number): string {
  return byteCount > 0 && Number.isFinite(byteCount) ? formatFileSize(byteCount) : '0 B';
}

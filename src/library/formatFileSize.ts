import { formatBytes } from '../i18n/formatBytes';

/** As lists show it; nothing counts as "0 MB". */
export function formatFileSize(byteCount: number | null | undefined): string {
  if (!byteCount || !(byteCount > 0)) return '0 MB';
  return formatBytes(byteCount, { decimalBelow: 100, trimmed: true, largestUnit: 'TB' });
}

/** Where sizes are added up, nothing is nothing. */
export function formatStorageBytes(byteCount: number): string {
  return byteCount > 0 && Number.isFinite(byteCount) ? formatFileSize(byteCount) : '0 B';
}

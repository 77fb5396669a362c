import { formatBytes } from '../i18n/formatBytes';

/** For files in a list. An unknown or empty size is shown as "0 MB". */
export function formatFileSize(byteCount: number | null | undefined): string {
  if (!byteCount || !(byteCount > 0)) return '0 MB';
  return formatBytes(byteCount, { decimalBelow: 100, trimmed: true, largestUnit: 'TB' });
}

/** For totals. An empty total is shown as "0 B". */
export function formatStorageBytes(byteCount: number): string {
  return byteCount > 0 && Number.isFinite(byteCount) ? formatFileSize(byteCount) : '0 B';
}

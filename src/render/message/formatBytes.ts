const UNITS = ['B', 'KB', 'MB', 'GB'];

export function formatBytes(byteCount: number): string {
  if (byteCount === 0) return '0 B';
  const power = Math.min(Math.floor(Math.log(byteCount) / Math.log(1024)), UNITS.length - 1);
  const value = byteCount / 1024 ** power;
  return `${value >= 10 ? Math.round(value) : value.toFixed(1)} ${UNITS[power]}`;
}

import { formatDecimal } from '../../i18n/formatDecimal';

/** Formats the duration of a finished step: "4.2s", or "1m 5s" from one minute on. */
export function formatElapsed(ms: number): string {
  const tenths = Math.round(Math.max(0, ms) / 100);
  return tenths < 600 ? `${formatDecimal(tenths / 10, 1)}s` : formatSeconds(Math.round(ms / 1000));
}

/** Formats the time of a running step in whole seconds. */
export function formatLiveElapsed(ms: number): string {
  return formatSeconds(Math.floor(Math.max(0, ms) / 1000));
}

function formatSeconds(total: number): string {
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor((total % 3600) / 60);
  const seconds = total % 60;
  if (hours > 0) return `${hours}h ${minutes}m ${seconds}s`;
  return minutes > 0 ? `${minutes}m ${seconds}s` : `${seconds}s`;
}

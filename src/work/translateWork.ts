/**
 * Turns the status keys of Work into English text by a plain table lookup, whatever locale is
 * passed.
 */
const STATUS_TEXTS: Readonly<Record<string, string>> = {
  'live.thinking': 'Thinking',
  'run.status.preparing': 'Preparing',
  'run.status.running': 'Running',
  'run.status.awaiting_approval': 'Waiting for approval',
  'run.status.paused': 'Paused',
  'run.status.stopping': 'Stopping',
  'run.status.completed': 'Completed',
  'run.status.failed': 'Failed',
  'run.status.stopped': 'Stopped',
  'run.status.interrupted': 'Interrupted',
};

/** Always in English: the translations come with Work itself. */
export function translateWork(_locale: string, key: string): string {
  // A key that isn't in the table comes back as it is, so 'unknown' gives 'unknown'.
  return STATUS_TEXTS[key] ?? key;
}

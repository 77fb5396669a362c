import { open } from 'node:fs/promises';
import type { Database } from 'better-sqlite3';

const FLUSH_DELAY_MS = 50;

/**
 * Group commit: returns a function to call after writes, which soon flushes the write-ahead log to the disk. SQLite
 * itself would leave that to the system, and a power cut could take half a minute of messages. Doesn't block the host.
 */
export function createLogFlush(db: Database): () => void {
  const countChanges = db.prepare<[], number>('SELECT total_changes()').pluck();
  let flushedCount = 0;
  let isWaiting = false;

  async function flush(): Promise<void> {
    isWaiting = false;
    if (!db.open) return;
    flushedCount = countChanges.get() ?? 0;
    const log = await open(`${db.name}-wal`);
    await log.datasync().finally(() => log.close());
  }

  return () => {
    if (isWaiting || !db.open || countChanges.get() === flushedCount) return;
    isWaiting = true;
    setTimeout(() => {
      flush().catch((error) => console.warn('[DatabaseService] Could not flush the log:', error));
    }, FLUSH_DELAY_MS).unref();
  };
}

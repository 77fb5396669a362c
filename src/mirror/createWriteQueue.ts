import type { TaskChain } from '../persistence/createTaskChain';

/**
 * Brings records to the disk, each in the state that its store has when its turn comes: a record that changes while it
 * waits is written once. What could not be written is tried again together with the next change.
 *
 * `Known` is what the writer must know of the record as it was at its first change.
 */
export function createWriteQueue<Known>(
  recordKind: string,
  takeTurn: TaskChain,
  write: (id: string, known: Known) => Promise<unknown>,
): (id: string, known: Known) => void {
  const waiting = new Map<string, Known>();
  const failed = new Map<string, Known>();

  function enqueue(id: string, known: Known): void {
    if (waiting.has(id)) return;
    waiting.set(id, known);
    void takeTurn(() => writeRecord(id));
  }

  async function writeRecord(id: string): Promise<void> {
    const known = waiting.get(id) as Known;
    waiting.delete(id);
    try {
      await write(id, known);
    } catch (error) {
      console.error(`[db-sync] Failed to persist ${recordKind}`, id, error);
      // It may have changed again meanwhile; what was known first counts.
      (waiting.has(id) ? waiting : failed).set(id, known);
    }
  }

  return (id, known) => {
    const retries = [...failed];
    failed.clear();
    for (const [failedId, firstKnown] of retries) enqueue(failedId, firstKnown);
    enqueue(id, known);
  };
}

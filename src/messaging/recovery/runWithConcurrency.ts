export const MAX_RECOVERY_CONCURRENCY = 4;

/**
 * Worker pool: processes the items, a few at a time, until all are done or the signal aborts. Then rejects with the
 * first failure, if there was one.
 */
export async function runWithConcurrency<Item>(
  items: readonly Item[],
  work: (item: Item) => Promise<unknown>,
  signal?: AbortSignal,
  limit = MAX_RECOVERY_CONCURRENCY,
): Promise<void> {
  const waiting = [...items];
  const workerCount = Math.min(items.length, Math.max(1, Math.floor(limit)), MAX_RECOVERY_CONCURRENCY);
  const workers = Array.from({ length: workerCount }, async () => {
    while (waiting.length > 0 && !signal?.aborted) await work(waiting.shift() as Item);
  });
  const failure = (await Promise.allSettled(workers)).find((result) => result.status === 'rejected');
  if (failure) throw failure.reason;
}

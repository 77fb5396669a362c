export type TaskChain = <Result>(task: () => Promise<Result>) => Promise<Result>;

/**
 * Serial queue: runs each task when all those before it have settled, and answers its own result. A task must not wait
 * for a later one.
 */
export function createTaskChain(): TaskChain {
  let lastTask: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = lastTask.then(task);
    lastTask = result.catch(() => {});
    return result;
  };
}

/** Batching: begins all tasks that wait for the same turn of a chain at once, in order. */
export function shareTurns(takeTurn: TaskChain): TaskChain {
  let waiting: (() => Promise<void>)[] = [];
  return (task) =>
    new Promise((resolve, reject) => {
      waiting.push(() => task().then(resolve, reject));
      if (waiting.length > 1) return;
      void takeTurn(async () => {
        const tasks = waiting;
        waiting = [];
        await Promise.all(tasks.map((begin) => begin()));
      });
    });
}

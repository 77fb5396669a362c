export type TaskChain = <Result>(task: () => Promise<Result>) => Promise<Result>;

/** Runs each task when all those before it have settled, and answers its own result. A task must not wait for a later one. */
export function createTaskChain(): TaskChain {
  let lastTask: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = lastTask.then(task);
    lastTask = result.catch(() => {});
    return result;
  };
}

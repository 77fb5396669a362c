let lastTask: Promise<unknown> = Promise.resolve();

/**
 * Runs the task when every task before it has settled. All writes of what the cloud knows pass here, so that none falls
 * into the middle of another. A task must not wait for a later one.
 */
export function serializeCloudEntityMutation<Result>(task: () => Promise<Result>): Promise<Result> {
  const result = lastTask.then(task);
  lastTask = result.catch(() => {});
  return result;
}

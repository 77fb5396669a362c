/** Tasks, and the microtasks after them, such as reading a stream, which the trace lists separately. */
const TASK_NAMES = ['ThreadControllerImpl::RunTask', 'BlinkScheduler_PerformMicrotaskCheckpoint'];

/**
 * Returns how long the page's main thread worked on each task, in ms, the longest last. Time in which the processor was
 * busy with other programs doesn't count.
 * @param {Buffer | undefined} trace
 */
export function mainThreadTasks(trace) {
  /** @type {{ name: string, pid: number, tid: number, tdur?: number, args: { name?: string } }[]} */
  const events = JSON.parse(String(trace)).traceEvents;
  const pages = events.filter((event) => event.name === 'thread_name' && event.args.name === 'CrRendererMain');
  return events
    .filter(({ name, pid }) => TASK_NAMES.includes(name) && pages.some((page) => page.pid === pid))
    .filter(({ pid, tid }) => pages.some((page) => page.pid === pid && page.tid === tid))
    .map((event) => (event.tdur ?? 0) / 1000)
    .sort((a, b) => a - b);
}

/** Tasks, and the microtasks after them, such as reading a stream, which the trace lists separately. */
const TASK_NAMES = ['ThreadControllerImpl::RunTask', 'BlinkScheduler_PerformMicrotaskCheckpoint'];
const LAYOUT_NAMES = ['UpdateLayoutTree', 'Layout', 'PrePaint', 'Paint', 'Layerize', 'Commit'];

/**
 * Returns how long the page's main thread worked on each task, in ms, the longest last. Time in which the processor was
 * busy with other programs doesn't count.
 * @param {Buffer | undefined} trace
 */
export function mainThreadTasks(trace) {
  return outermostTimes(trace, TASK_NAMES).sort((a, b) => a - b);
}

/**
 * Returns how long the page's main thread worked in all, in ms: on layout and painting, and on scripts and everything
 * else. The trace has to include the category `devtools.timeline`.
 * @param {Buffer | undefined} trace
 */
export function mainThreadTimes(trace) {
  const sum = (/** @type {string[]} */ names) => outermostTimes(trace, names).reduce((total, ms) => total + ms, 0);
  const layout = sum(LAYOUT_NAMES);
  return { layout, script: sum(TASK_NAMES) - layout };
}

/** @param {Buffer | undefined} trace @param {string[]} names */
function outermostTimes(trace, names) {
  /** @type {{ name: string, pid: number, tid: number, ts: number, dur?: number, tdur?: number, args: { name?: string } }[]} */
  const events = JSON.parse(String(trace)).traceEvents;
  const pages = events.filter((event) => event.name === 'thread_name' && event.args.name === 'CrRendererMain');
  return pages.flatMap((page) => {
    let end = 0;
    return events
      .filter(({ name, pid, tid }) => names.includes(name) && pid === page.pid && tid === page.tid)
      .sort((a, b) => a.ts - b.ts)
      .filter((event) => {
        if (event.ts < end) return false;
        end = event.ts + (event.dur ?? 0);
        return true;
      })
      .map((event) => (event.tdur ?? 0) / 1000);
  });
}

/**
 * Returns the processor time of the work, in milliseconds. Unlike the elapsed time, it hardly grows on a busy machine.
 */
export function processorTimeOf(work: () => void): number {
  const start = process.cpuUsage();
  work();
  const { user, system } = process.cpuUsage(start);
  return (user + system) / 1000;
}

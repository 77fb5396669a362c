/** What the work costs, in milliseconds. A busy machine makes it wait, but costs hardly more. */
export function processorTimeOf(work: () => void): number {
  const start = process.cpuUsage();
  work();
  const { user, system } = process.cpuUsage(start);
  return (user + system) / 1000;
}

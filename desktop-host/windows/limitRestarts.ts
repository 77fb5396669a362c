const MAX_CRASHES = 3;
const PERIOD_MS = 60_000;

/**
 * Restart intensity: limits how often a crashed page is reloaded. Call the returned function after each crash. It
 * returns false if the page has crashed more than three times in a minute.
 */
export function limitRestarts(): () => boolean {
  let crashes: number[] = [];
  return () => {
    const now = performance.now(); // not affected by changes of the system clock
    crashes = [...crashes.filter((time) => now - time < PERIOD_MS), now];
    return crashes.length <= MAX_CRASHES;
  };
}

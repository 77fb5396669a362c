const MAX_CRASHES = 3;
const PERIOD_MS = 60_000;

/**
 * Restart intensity: a page that crashes is started anew, but not one that does nothing else. To be asked after each crash.
 */
export function limitRestarts(): () => boolean {
  let crashes: number[] = [];
  return () => {
    const now = performance.now(); // a clock that is set anew must not count
    crashes = [...crashes.filter((time) => now - time < PERIOD_MS), now];
    return crashes.length <= MAX_CRASHES;
  };
}

import { useEffect, useState } from 'react';

const REFRESH_MS = 100;

/** Returns how long something has been running, in ms. Keeps the last value when it ends. */
export function useRunningTime(isRunning: boolean): number {
  const [elapsedMs, setElapsedMs] = useState(0);

  useEffect(() => {
    if (!isRunning) return;
    const start = performance.now();
    const timer = setInterval(() => setElapsedMs(performance.now() - start), REFRESH_MS);
    return () => clearInterval(timer);
  }, [isRunning]);

  return elapsedMs;
}

import { create } from 'zustand';

/** Longer than the host takes if the system has no question. */
const LATE_AFTER_MS = 1000;

/**
 * The requests for which the host takes so long that the system is probably asking for the password of its keyring. The
 * question doesn't name the app, so the window has to explain it.
 */
export const useLateKeyringRequests = create(() => ({ count: 0 }));

/** Call this with each request that may need the keyring. */
export async function watchForKeyringQuestion<Reply>(request: Promise<Reply>): Promise<Reply> {
  let isLate = false;
  const timer = setTimeout(() => {
    isLate = true;
    addToCount(1);
  }, LATE_AFTER_MS);
  try {
    return await request;
  } finally {
    clearTimeout(timer);
    if (isLate) addToCount(-1);
  }
}

function addToCount(change: number): void {
  useLateKeyringRequests.setState(({ count }) => ({ count: count + change }));
}

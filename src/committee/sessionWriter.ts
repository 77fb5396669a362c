import { createThrottle } from '../foundation/async/createThrottle';
import type { CommitteeSession, SetCommittee } from './committeeState';

/** All members write together: each write draws every column anew. */
const WRITE_INTERVAL_MS = 32;

type Change = (session: CommitteeSession) => CommitteeSession;

/** Throttled: brings changes of sessions into the store, those of growing answers a few at a time. */
export function createSessionWriter(set: SetCommittee) {
  let waiting: { sessionId: string; change: Change }[] = [];
  const throttle = createThrottle(write, WRITE_INTERVAL_MS);

  function write(): void {
    const changes = waiting;
    waiting = [];
    set(({ sessions }) => {
      const changed = { ...sessions };
      for (const { sessionId, change } of changes) {
        const session = changed[sessionId];
        if (session) changed[sessionId] = change(session);
      }
      return { sessions: changed };
    });
  }

  return {
    writeSoon(sessionId: string, change: Change): void {
      waiting.push({ sessionId, change });
      throttle.soon();
    },
    /** After everything that still waits. */
    writeNow(sessionId: string, change: Change): void {
      waiting.push({ sessionId, change });
      throttle.now();
    },
  };
}

export type SessionWriter = ReturnType<typeof createSessionWriter>;

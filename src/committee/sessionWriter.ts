import { createThrottle } from '../foundation/async/createThrottle';
import type { CommitteeSession, SetCommittee } from './committeeState';

/** Every write renders all columns, so the answers of all models are written together. */
const WRITE_INTERVAL_MS = 32;

type Change = (session: CommitteeSession) => CommitteeSession;

/** Throttle: writes changes of sessions to the store, and collects those of growing answers. */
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
    /** Also writes all changes that are still waiting, before this one. */
    writeNow(sessionId: string, change: Change): void {
      waiting.push({ sessionId, change });
      throttle.now();
    },
  };
}

export type SessionWriter = ReturnType<typeof createSessionWriter>;

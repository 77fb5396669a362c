import type { CommitteeSession, SetCommittee } from './committeeState';

/** All members write together: each write draws every column anew. */
const WRITE_INTERVAL_MS = 32;

type Change = (session: CommitteeSession) => CommitteeSession;

/** Throttled: brings changes of sessions into the store, those of growing answers a few at a time. */
export function createSessionWriter(set: SetCommittee) {
  let waiting: { sessionId: string; change: Change }[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastWriteAt = Number.NEGATIVE_INFINITY;

  function flush(): void {
    clearTimeout(timer);
    timer = undefined;
    const changes = waiting;
    waiting = [];
    if (changes.length === 0) return;
    lastWriteAt = performance.now();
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
      // Timers of a hidden window run late by seconds, so an event writes by itself when the time has come.
      const waitMs = lastWriteAt + WRITE_INTERVAL_MS - performance.now();
      if (waitMs <= 0) flush();
      else timer ??= setTimeout(flush, waitMs);
    },
    /** After everything that still waits. */
    writeNow(sessionId: string, change: Change): void {
      waiting.push({ sessionId, change });
      flush();
    },
  };
}

export type SessionWriter = ReturnType<typeof createSessionWriter>;

/*
 * Replaces the global `fetch` with a server that creates sessions at once but keeps polls in a
 * queue, from which tests take and settle them in order.
 */
import { vi } from 'vitest';

interface QrAnswer {
  status: string;
  session?: { access_token: string; refresh_token: string };
}

/** Installs a fake of the cloud's QR sign-in. Polls stay open until the test answers them. */
export function installFakeQrCloud() {
  const sessions: string[] = [];
  const polls: { id: string; signal?: AbortSignal | null; settle: (response: Response | Error) => void }[] = [];

  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    // An address without a poll's ending creates a session.
    const id = /sessions\/(\w+)\/poll$/.exec(address)?.[1];
    if (!id) {
      // Ids count up from zero, padded to 26 characters, so `sessions[1]` ends in "01".
      const next = `${sessions.length}`.padStart(26, '0');
      sessions.push(next);
      const expires_at = new Date(Date.now() + 60_000).toISOString();
      const data = { id: next, poll_secret: 'secret', qr_payload: `code ${next}`, nonce: 'n'.repeat(43), expires_at };
      return Response.json({ success: true, data });
    }
    return new Promise<Response>((resolve, reject) => {
      // Like the real `fetch`, rejects with the signal's reason when the caller cancels.
      init.signal?.addEventListener('abort', () => reject(init.signal?.reason));
      const settle = (answer: Response | Error) => (answer instanceof Error ? reject(answer) : resolve(answer));
      polls.push({ id, signal: init.signal, settle });
    });
  });

  async function nextPoll() {
    await vi.waitUntil(() => polls.length > 0);
    // Removes the poll, so the next call waits for a newer one.
    return polls.splice(0, 1)[0] as (typeof polls)[number];
  }

  return {
    sessions,
    polls,
    nextPoll,
    async answer(data: QrAnswer) {
      (await nextPoll()).settle(Response.json({ success: true, data }));
    },
    async dropConnection() {
      (await nextPoll()).settle(new TypeError('Failed to fetch'));
    },
  };
}

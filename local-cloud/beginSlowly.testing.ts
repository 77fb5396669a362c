/*
 * Wraps the global `fetch` while a piece of work starts, so that a test can act after the server
 * has answered but before the app gets the answer.
 */
import { expect, vi } from 'vitest';

/** Starts `work`, but holds back its responses until the returned function is called. */
export async function beginSlowly<Result>(work: () => Promise<Result>): Promise<() => Promise<Result>> {
  const { fetch } = globalThis;
  const answered = vi.fn();
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await fetch(url, init);
    answered();
    await arrival;
    return reply;
  });
  const done = work();
  await vi.waitFor(() => expect(answered).toHaveBeenCalled());
  // Requests made from here on go straight through; those already begun still wait for `arrival`.
  vi.stubGlobal('fetch', fetch);
  return () => {
    arrive();
    return done;
  };
}

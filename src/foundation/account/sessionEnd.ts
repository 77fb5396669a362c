import { withTimeLimit } from '../async/withTimeLimit';

/** Signing out must not hang on work that hangs. */
const LIMIT_MS = 5_000;

const works: (() => unknown)[] = [];

/** For what must be stored before a session ends: the host closes the account's local data together with it. */
export function beforeSessionEnds(work: () => unknown): void {
  works.push(work);
}

/** To be called before the session is removed, by whoever removes it. Never fails. */
export async function finishSession(): Promise<void> {
  for (const work of works) {
    try {
      await withTimeLimit(Promise.resolve(work()), LIMIT_MS, 'The work takes too long');
    } catch (error) {
      console.error('[auth] Something was not finished before the session ended:', error);
    }
  }
}

import { signedInUserId } from './signedInUserId';

/**
 * Latest request wins: a late answer is dropped when a newer request with its key has begun, or somebody else has signed
 * in. Each module has a guard of its own.
 */
export function createRequestGuard() {
  const latest = new Map<string, symbol>();
  return {
    /** Answers the test to ask after each wait: does the answer still count? */
    begin(key = ''): () => boolean {
      const request = Symbol(key);
      const accountId = signedInUserId();
      latest.set(key, request);
      return () => latest.get(key) === request && signedInUserId() === accountId;
    },
    /** No answer that is still on its way counts any more. */
    forget(): void {
      latest.clear();
    },
  };
}

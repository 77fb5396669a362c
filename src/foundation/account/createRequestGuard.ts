import { signedInUserId } from './signedInUserId';

/**
 * Latest request wins: a response is ignored if a newer request with the same key has started, or another user has
 * signed in. Each module creates its own guard.
 */
export function createRequestGuard() {
  const latest = new Map<string, symbol>();
  return {
    /**
     * Starts a request. Returns a function to call after each wait: it returns false once the response must be ignored.
     */
    begin(key = ''): () => boolean {
      const request = Symbol(key);
      const accountId = signedInUserId();
      latest.set(key, request);
      return () => latest.get(key) === request && signedInUserId() === accountId;
    },
    /** Makes all running requests outdated, so that their responses are ignored. */
    forget(): void {
      latest.clear();
    },
  };
}

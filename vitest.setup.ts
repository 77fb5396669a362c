import { inject, vi } from 'vitest';

declare module 'vitest' {
  interface ProvidedContext {
    waitMs: number;
  }
}

// Gives `vi.waitFor` and `vi.waitUntil` the timeout of `expect.poll`. Vitest has no setting for theirs.
const timeout = inject('waitMs');
const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, { ...(options as { interval?: number }), timeout });
vi.waitUntil = (check, options) => waitUntil(check, { ...(options as { interval?: number }), timeout });

import { inject, vi } from 'vitest';

declare module 'vitest' {
  interface ProvidedContext {
    waitMs: number;
  }
}

// What a test waits for may take as long here as in `expect.poll`, which has a setting for it.
const timeout = inject('waitMs');
const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, { ...(options as { interval?: number }), timeout });
vi.waitUntil = (check, options) => waitUntil(check, { ...(options as { interval?: number }), timeout });

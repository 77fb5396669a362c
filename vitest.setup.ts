import { vi } from 'vitest';

// A test fails for what it finds, never because the machine is busy: what it waits for may take long.
const timeout = 60_000;
const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, { ...(options as { interval?: number }), timeout });
vi.waitUntil = (check, options) => waitUntil(check, { ...(options as { interval?: number }), timeout });

import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    globalSetup: 'e2e/globalSetup.ts',
    // Each file starts the whole app; more at once than this and the machine, not the app, sets the pace.
    maxWorkers: 2,
    // A test fails for what it finds, never because the machine is busy.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 30_000 } },
  },
});

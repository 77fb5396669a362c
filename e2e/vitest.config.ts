import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    globalSetup: 'e2e/globalSetup.ts',
    // Each file starts the whole app; more at once than this and the machine, not the app, sets the pace.
    maxWorkers: 2,
    // A test fails for what it finds, never because the machine is busy.
    setupFiles: 'vitest.setup.ts',
    testTimeout: 600_000,
    hookTimeout: 600_000,
    expect: { poll: { timeout: 90_000 } },
  },
});

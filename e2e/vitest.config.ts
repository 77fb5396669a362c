import { defineConfig } from 'vitest/config';
import { TEST_MS, WAIT_MS } from '../scripts/patience.mjs';

export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    globalSetup: 'e2e/globalSetup.ts',
    // Each file starts the whole app. With more workers, the machine would limit the speed, not the app.
    maxWorkers: 2,
    setupFiles: 'vitest.setup.ts',
    provide: { waitMs: WAIT_MS },
    testTimeout: TEST_MS,
    hookTimeout: TEST_MS,
    expect: { poll: { timeout: WAIT_MS } },
  },
});

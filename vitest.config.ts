import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { buildSettings } from './scripts/buildSettings.mjs';
import { findChromium } from './scripts/chromium.mjs';
import { TEST_MS, WAIT_MS } from './scripts/patience.mjs';

// Tests that use the DOM run in a real browser. Their files end in `.test.tsx` or `.browser.test.ts`. All others run in
// Node.js.
const browserTests = ['src/**/*.test.tsx', 'src/**/*.browser.test.ts'];

// Vitest's browser pages have their own `import.meta.env`, which `define` doesn't change.
const browserEnv = Object.fromEntries(
  Object.entries(buildSettings).map(([name, json]) => [name.replace('import.meta.env.', ''), JSON.parse(json)]),
);

/** Makes the browser fail to find other hosts at once. It would wait for name servers that the tests can't reach. */
const LOCAL_HOSTS_ONLY = '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost, EXCLUDE 127.0.0.1';

const patience = {
  setupFiles: 'vitest.setup.ts',
  provide: { waitMs: WAIT_MS },
  testTimeout: TEST_MS,
  hookTimeout: TEST_MS,
  expect: { poll: { timeout: WAIT_MS } },
};

export default defineConfig({
  test: {
    browser: { connectTimeout: TEST_MS }, // ignored inside `projects`
    projects: [
      {
        define: buildSettings,
        test: {
          ...patience,
          name: 'node',
          include: ['{common,src,desktop-host,local-cloud,scripts}/**/*.test.ts'],
          exclude: ['**/node_modules/**', ...browserTests],
          restoreMocks: true,
          unstubGlobals: true,
        },
      },
      {
        plugins: [react()],
        // Not in node_modules, which several clones may share: each would replace files that the tests of another are
        // loading.
        cacheDir: 'build/tests',
        // The brand icons are already plain modules, one per icon, and need no pre-bundling.
        optimizeDeps: { exclude: ['@thesvg/icons'] },
        test: {
          ...patience,
          setupFiles: ['vitest.setup.ts', 'vitest.browserSetup.ts'],
          name: 'browser',
          env: browserEnv,
          include: browserTests,
          restoreMocks: true,
          unstubGlobals: true,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findChromium(), args: [LOCAL_HOSTS_ONLY] },
              actionTimeout: WAIT_MS,
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});

import { Script } from 'node:vm';
import { build } from 'esbuild';
import type * as PageCode from './pageCode.testing';

/** What the code of a page finds as its globals. Everything else is shared by all pages. */
export interface PageGlobals {
  window: object;
  document: object | undefined;
  localStorage: object;
  navigator: object;
  fetch: typeof fetch;
  /** Through it, computers would hear of each other's sessions. */
  BroadcastChannel: undefined;
  setTimeout: (callback: () => void, delayMs?: number) => unknown;
  clearTimeout: (timer?: NodeJS.Timeout) => void;
  setInterval: (callback: () => void, delayMs?: number) => unknown;
  clearInterval: (timer?: NodeJS.Timeout) => void;
  crypto: { randomUUID(): string };
  Date: typeof Date;
  console: Pick<Console, 'log' | 'warn' | 'error' | 'debug'>;
}

const GLOBALS: (keyof PageGlobals)[] = [
  'window',
  'document',
  'localStorage',
  'navigator',
  'fetch',
  'BroadcastChannel',
  'setTimeout',
  'clearTimeout',
  'setInterval',
  'clearInterval',
  'crypto',
  'Date',
  'console',
];

/** The pages' code as one text. Nobody reads what they say, and texts take longer to load than all the rest. */
export async function buildPageCode(): Promise<string> {
  const settings = {
    APP_VERSION: '"0.0.0"',
    MESSAGING_ENABLED: '"false"',
    ADVANCED_WORKSPACE_ENABLED: '"false"',
    AUTH_BACKEND_PUBLIC_KEY: '"key"',
  };
  const define = Object.fromEntries(Object.entries(settings).map(([name, json]) => [`import.meta.env.${name}`, json]));
  const { outputFiles } = await build({
    entryPoints: ['src/sync/histories/pageCode.testing.ts'],
    bundle: true,
    write: false,
    platform: 'browser',
    format: 'cjs',
    define: { ...define, 'import.meta.env.API_BASE_URL': 'cloudUrl', 'import.meta.env.AUTH_BACKEND_URL': 'cloudUrl' },
    logLevel: 'error',
    plugins: [
      {
        name: 'no-texts',
        setup: ({ onLoad }) =>
          onLoad({ filter: /i18n.*catalogue\.ts$/ }, () => ({ contents: 'export const EN_TRANSLATIONS = {}' })),
      },
    ],
  });
  return outputFiles[0]?.text ?? '';
}

/**
 * Compiles the built code. Each call of the answered function runs it anew, as after a start of the app, with globals of
 * its own: so several installations live side by side in one process.
 */
export function loadPageCode(code: string): (globals: PageGlobals, cloudUrl: string) => typeof PageCode {
  const script = new Script(`(globals, cloudUrl) => {
    const { ${GLOBALS.join(', ')} } = globals;
    const module = { exports: {} };
    ((globalThis) => { ${code} })(Object.setPrototypeOf(globals, globalThis));
    return module.exports;
  }`);
  return script.runInThisContext();
}

import { Script } from 'node:vm';
import { build } from 'esbuild';
import type * as PageCode from './pageCode.testing';

/** The globals that each page has for itself. All others are shared. */
export interface PageGlobals {
  window: object;
  document: object | undefined;
  localStorage: object;
  navigator: object;
  fetch: typeof fetch;
  /** Undefined, because the computers would share their sessions through it. */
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

/** Bundles the code of the page. Leaves out the translations, which take longer to load than all the rest. */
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
    // Other settings are undefined.
    define: {
      ...define,
      'import.meta.env': '{}',
      'import.meta.env.API_BASE_URL': 'cloudUrl',
      'import.meta.env.AUTH_BACKEND_URL': 'cloudUrl',
    },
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
 * Compiles the bundle. Each call of the returned function runs it from the start with its own globals, as after a start
 * of the app. So one process can run several installations.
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

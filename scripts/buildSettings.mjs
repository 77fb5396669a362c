import { readFileSync } from 'node:fs';
import { cloudUrl } from './cloudUrl.mjs';

// Build-time settings, which pages and host read as `import.meta.env.NAME`. These defaults suit a developer's own
// machine. An environment variable of the same name overrides them.
const DEFAULTS = {
  API_BASE_URL: cloudUrl,
  AUTH_BACKEND_URL: 'http://127.0.0.1:8080',
  AUTH_BACKEND_PUBLIC_KEY: 'local-cloud',
  SITE_ORIGIN: 'https://quorvanel.example',
  WEB_APP_ORIGIN: 'https://app.quorvanel.example',
  UPDATE_FEED_URL: '',
  MESSAGING_ENABLED: 'false',
  ADVANCED_WORKSPACE_ENABLED: 'false',
  PACKAGED: 'false',
};

const { version } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'));

const values = { ...DEFAULTS, APP_VERSION: version };
for (const name of /** @type {(keyof typeof DEFAULTS)[]} */ (Object.keys(DEFAULTS))) {
  values[name] = process.env[name] ?? DEFAULTS[name];
}

/** For the `define` option of Vite and esbuild. */
export const buildSettings = Object.fromEntries(
  Object.entries(values).map(([name, value]) => [`import.meta.env.${name}`, JSON.stringify(value)]),
);

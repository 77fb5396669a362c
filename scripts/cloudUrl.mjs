/**
 * The cloud that the app is built for. In its own file because the host's bundle includes it: `buildSettings.mjs` reads
 * package.json, which isn't beside the built host.
 */
export const cloudUrl = process.env.API_BASE_URL ?? 'http://127.0.0.1:8080';

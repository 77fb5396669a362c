import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { spawnCompanion } from './spawnCompanion.mjs';

/** Serves the pages with hot reload. It has a process of its own, as it would end this one by itself. */
export async function startDevServer() {
  const server = spawnCompanion(process.execPath, [fileURLToPath(new URL('devServer.mjs', import.meta.url))], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  [process.env.QUORVANEL_DEV_SERVER_URL] = await once(server, 'message');
}

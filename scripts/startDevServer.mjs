import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { spawnCompanion } from './spawnCompanion.mjs';

/** Serves the pages with hot reload. In a separate process, because the server exits its process on its own. */
export async function startDevServer() {
  const server = spawnCompanion(process.execPath, [fileURLToPath(new URL('devServer.mjs', import.meta.url))], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  [process.env.QUORVANEL_DEV_SERVER_URL] = await once(server, 'message');
}

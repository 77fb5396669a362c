import { once } from 'node:events';
import { statSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { cloudUrl } from './cloudUrl.mjs';
import { spawnCompanion } from './spawnCompanion.mjs';

// Below the ports that the system hands out by itself.
const FIRST_PORT = 20_000;
const PORT_COUNT = 12_000;

/**
 * A supervisor. It holds the port as long as the app runs: after a crash of the cloud, another user of the machine could take
 * the port, and would get the session.
 */
const KEEP_RUNNING = `trap 'kill $! 2>&-; wait; exit' TERM
while :; do
  "$@" & wait $!
  sleep 1 & wait $!
done`;

/**
 * Opens the port of this folder's own cloud, and tells the app's processes about it. Whoever calls before the cloud has
 * started only waits a little longer for the answer. The folder's usual port is most likely taken by an app that has just
 * been started on the same folder. Undefined when the app was built for another cloud.
 * @param {string} userDataFolder
 */
export async function openCloudPort(userDataFolder) {
  delete process.env.QUORVANEL_CLOUD_PORT; // of an app from which this one was started
  if (!cloudUrl.startsWith('http://127.0.0.1:')) return undefined;
  // The same one each time, if possible: the user may have given away links that lead to it.
  const usualPort = FIRST_PORT + (statSync(userDataFolder).ino % PORT_COUNT);
  const door = await listen(usualPort).catch(() => listen(0));
  const { port } = /** @type {import('node:net').AddressInfo} */ (door.address());
  process.env.QUORVANEL_CLOUD_PORT = String(port);
  return { door, isUsualTaken: port !== usualPort };
}

/**
 * Starts the cloud behind its port. One that still saves the same data is waited for.
 * @param {import('node:net').Server} door
 * @param {string} userDataFolder
 * @param {string | undefined} cloudOf the folder of another app, whose cloud is taken instead for as long as it runs
 */
export function startLocalCloud(door, userDataFolder, cloudOf) {
  const program = fileURLToPath(new URL(cloudOf ? 'relayToCloud.mjs' : '../build/cloud/start.js', import.meta.url));
  // It has little to do. With threads for its garbage it would take a third more memory.
  const command = ['sh', '-c', KEEP_RUNNING, 'sh', process.execPath, '--single-threaded', program];
  const { fd } = /** @type {{ _handle: { fd: number } }} */ (/** @type {unknown} */ (door))._handle;
  const cloud = spawnCompanion('flock', ['--no-fork', join(userDataFolder, 'local-cloud.lock'), ...command], {
    stdio: ['ignore', 'inherit', 'inherit', fd],
    cwd: cloudOf ?? userDataFolder,
    env: { ...process.env, LOCAL_CLOUD_SOCKET: '3', LOCAL_CLOUD_FILE: join(userDataFolder, 'local-cloud.db') },
  });
  door.close();
  return cloud;
}

/** @param {number} port */
async function listen(port) {
  // Nobody knows the port before the cloud has it, but for an old link.
  const door = createServer((caller) => caller.destroy());
  await once(door.listen(port, '127.0.0.1'), 'listening');
  return door;
}

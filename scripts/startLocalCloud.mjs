import { once } from 'node:events';
import { chmodSync, closeSync, openSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { cloudUrl } from './cloudUrl.mjs';
import { spawnCompanion } from './spawnCompanion.mjs';

// Below the range from which the system assigns ports automatically.
const FIRST_PORT = 20_000;
const PORT_COUNT = 12_000;
/** The cloud of an app that has just quit needs a moment to save its data. */
const PORT_RETRY_MS = 200;

/**
 * Supervisor: restarts the cloud a second after it exits, and keeps its port open in between. Otherwise another user of
 * the machine could take the port after a crash, and would receive the session. For the same reason, the cloud exits
 * only after the app's browser, which runs a moment longer if the host is killed, and stays if only the launcher is.
 * The browser of the next app has another port, and needs another cloud.
 * An earlier cloud may still be saving the same data. If it takes longer than a few seconds, the new one reports that.
 */
const KEEP_RUNNING = `awaitBrowser() {
  lock=$(readlink "\${0%/*}/browser/SingletonLock") # ends with the browser's process id
  while grep -qsF " 127.0.0.1:$QUORVANEL_CLOUD_PORT" "/proc/\${lock##*-}/cmdline"; do sleep 0.2; done
}
trap 'awaitBrowser; kill $! 2>&-; wait; exit' TERM
while :; do
  flock --no-fork --timeout 5 --conflict-exit-code 75 "$0" "$@" & wait $!
  code=$?
  if [ $code = 75 ]; then LOCAL_CLOUD_IS_LOCKED=true "$@" & wait $!; code=$?; fi
  export LOCAL_CLOUD_EXIT_CODE=$code
  sleep 1 & wait $!
done`;

/**
 * Opens the port of this folder's own cloud, and stores it in `QUORVANEL_CLOUD_PORT` for the app's processes. Requests
 * that arrive while the cloud starts wait for it. Resolves to undefined if the app was built for another cloud.
 * @param {string} userDataFolder
 */
export async function openCloudPort(userDataFolder) {
  delete process.env.QUORVANEL_CLOUD_PORT; // inherited if another app started this one
  if (!cloudUrl.startsWith('http://127.0.0.1:')) return undefined;
  // The same port at each start, if possible, because links that the user has shared contain it.
  const usualPort = FIRST_PORT + (statSync(userDataFolder).ino % PORT_COUNT);
  const door = await listen(usualPort)
    .catch(() => setTimeout(PORT_RETRY_MS).then(() => listen(usualPort)))
    .catch(() => listen(0));
  const { port } = /** @type {import('node:net').AddressInfo} */ (door.address());
  process.env.QUORVANEL_CLOUD_PORT = String(port);
  return door;
}

/**
 * Starts the cloud on its open port.
 * @param {import('node:net').Server} door
 * @param {string} userDataFolder
 * @param {string | undefined} cloudOf the folder of another app, whose cloud is used instead while that app runs
 */
export function startLocalCloud(door, userDataFolder, cloudOf) {
  const program = fileURLToPath(new URL(cloudOf ? 'relayToCloud.mjs' : '../build/cloud/start.js', import.meta.url));
  const lock = join(userDataFolder, 'local-cloud.lock');
  // Other users who can read the file could hold the lock.
  closeSync(openSync(lock, 'a', 0o600));
  chmodSync(lock, 0o600);
  // Single-threaded: threads for garbage collection would take a third more memory, and the cloud has little to do.
  const command = [process.execPath, '--single-threaded', program];
  // Internal to Node.js, which passes sockets only to its own programs. If this stops working, write `KEEP_RUNNING` as
  // a Node.js program, and pass `door` to it with `subprocess.send`.
  const { fd } = /** @type {{ _handle: { fd: number } }} */ (/** @type {unknown} */ (door))._handle;
  const cloud = spawnCompanion('sh', ['-c', KEEP_RUNNING, lock, ...command], {
    stdio: ['ignore', 'inherit', 'inherit', fd],
    cwd: cloudOf ?? userDataFolder,
    env: { ...process.env, LOCAL_CLOUD_SOCKET: '3', LOCAL_CLOUD_FILE: join(userDataFolder, 'local-cloud.db') },
  });
  door.close();
  return cloud;
}

/** @param {number} port */
async function listen(port) {
  // Until the cloud takes over the port, only old links can lead here.
  const door = createServer((caller) => caller.destroy());
  await once(door.listen(port, '127.0.0.1'), 'listening');
  return door;
}

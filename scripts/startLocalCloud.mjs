import { once } from 'node:events';
import { createServer } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { cloudUrl } from './buildSettings.mjs';
import { spawnCompanion } from './spawnCompanion.mjs';

/** An app that is just ending takes its cloud along as the last thing. */
const TAKEOVER_LIMIT_MS = 10_000;
const TAKEOVER_STEP_MS = 100;

/**
 * Starts the local cloud, unless the app was built for another one. Its port is open from the first moment: whoever calls
 * before the cloud has started only waits a little longer for the answer.
 * @param {string} dataFile
 */
export async function startLocalCloud(dataFile) {
  const port = Number(/^http:\/\/127\.0\.0\.1:(\d+)/.exec(cloudUrl)?.[1]);
  if (!port) return undefined;
  const cloud = await runOnPort(port, dataFile);
  if (!cloud) {
    console.log(`Port ${port} is in use, so the app takes whatever answers there for its cloud.`);
    takeOver(port, dataFile);
  }
  return cloud;
}

/**
 * @param {number} port
 * @param {string} dataFile
 */
async function takeOver(port, dataFile) {
  for (let waitedMs = 0; waitedMs < TAKEOVER_LIMIT_MS; waitedMs += TAKEOVER_STEP_MS) {
    await setTimeout(TAKEOVER_STEP_MS);
    if (await runOnPort(port, dataFile)) return;
  }
}

/**
 * Answers undefined when the port is in use.
 * @param {number} port
 * @param {string} dataFile
 */
async function runOnPort(port, dataFile) {
  const door = createServer();
  try {
    await once(door.listen(port, '127.0.0.1'), 'listening');
  } catch {
    return undefined;
  }
  const { fd } = /** @type {{ _handle: { fd: number } }} */ (/** @type {unknown} */ (door))._handle;
  const program = fileURLToPath(new URL('../build/cloud/start.js', import.meta.url));
  // It has little to do. With threads for its garbage it would take a third more memory.
  const cloud = spawnCompanion(process.execPath, ['--single-threaded', program], {
    stdio: ['ignore', 'inherit', 'inherit', fd],
    env: { ...process.env, LOCAL_CLOUD_SOCKET: '3', LOCAL_CLOUD_FILE: dataFile },
  });
  door.close();
  return cloud;
}

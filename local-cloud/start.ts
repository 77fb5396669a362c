import { startCloud } from './startCloud';

process.umask(0o077); // only this user may read what the cloud stores

// The process that starts the cloud has already opened the port.
const socket = Number(process.env.LOCAL_CLOUD_SOCKET);
const file = process.env.LOCAL_CLOUD_FILE;
const cloud = await startCloud({ socket, sideDoor: 'local-cloud.sock', file, hasResidents: true });
console.log(`[local-cloud] listening on ${cloud.url}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void cloud.close().then(() => process.exit(0)));
}

import { startCloud } from './startCloud';

process.umask(0o077); // what it stores is for nobody else on this machine

// Whoever starts the cloud has opened the port already.
const socket = Number(process.env.LOCAL_CLOUD_SOCKET);
const file = process.env.LOCAL_CLOUD_FILE;
const cloud = await startCloud({ socket, sideDoor: 'local-cloud.sock', file, hasResidents: true });
console.log(`[local-cloud] listening on ${cloud.url}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void cloud.close().then(() => process.exit(0)));
}

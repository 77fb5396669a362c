import { startCloud } from './startCloud';

// Whoever starts the cloud has opened the port already.
const socket = Number(process.env.LOCAL_CLOUD_SOCKET);
const cloud = await startCloud({ socket, file: process.env.LOCAL_CLOUD_FILE, hasResidents: true });
console.log(`[local-cloud] listening on ${cloud.url}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void cloud.close().then(() => process.exit(0)));
}

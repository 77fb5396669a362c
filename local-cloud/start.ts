import { startCloud } from './startCloud';

// The packaged pages may reach plain http only on this port.
const port = Number(process.env.LOCAL_CLOUD_PORT ?? 8080);
const cloud = await startCloud({ port, file: process.env.LOCAL_CLOUD_FILE, hasResidents: true });
console.log(`[local-cloud] listening on ${cloud.url}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void cloud.close().then(() => process.exit(0)));
}

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildChanged } from '../scripts/buildChanged.mjs';
import { startSecretService } from '../scripts/secretService.mjs';

/** Builds the app, and gives all apps of the run one secret service, so that the user's own stays untouched. */
export async function setup() {
  await buildChanged(['pages', 'host']);
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-secrets-'));
  const service = await startSecretService(folder);
  process.env.DBUS_SESSION_BUS_ADDRESS = service.busAddress;
  return () => {
    service.stop();
    rmSync(folder, { recursive: true, force: true });
  };
}

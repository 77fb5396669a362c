import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SecretServiceEncryption } from '../desktop-host/platform/stringEncryption';
import { startSecretService } from '../scripts/secretService.mjs';

/**
 * Builds the app with and without its unreleased areas, and starts one secret service for all apps of the run, so that
 * the user's own isn't touched.
 */
export async function setup() {
  // The test runner sets NODE_ENV, which would make the bundler choose the slow development code of the libraries.
  const env = { ...process.env, NODE_ENV: '' };
  const unreleased = {
    BUILD_FOLDER: 'build/unreleased',
    MESSAGING_ENABLED: 'true',
    ADVANCED_WORKSPACE_ENABLED: 'true',
  };
  for (const settings of [{}, unreleased]) {
    execFileSync(process.execPath, ['scripts/build.mjs'], { stdio: 'inherit', env: { ...env, ...settings } });
  }
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-secrets-'));
  const service = await startSecretService(folder);
  process.env.DBUS_SESSION_BUS_ADDRESS = service.busAddress;
  // Creates the key now, because two apps that start side by side would both try to.
  await new SecretServiceEncryption('Quorvanel').load();
  return () => {
    service.stop();
    rmSync(folder, { recursive: true, force: true });
  };
}

import { chmodSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { DeviceInfo, IpcResult } from '../common/bridge/bridgeTypes';
import { createTestChannels } from './createTestChannels.testing';
import { createTestFolder, openTestProfile } from './database/openTestProfile.testing';
import { ensureInstallationIdentity } from './deviceIpc';
import { getDefaultDeviceName } from './installationIdentity';

const DEVICE = { id: '0b9e4a52-6a1d-4c53-9f0e-5f1d3c2b1a00', name: 'Desk', createdAt: '2026-03-01T09:00:00.000Z' };

function startInstallation(folder = createTestFolder()) {
  const { answerMainWindow, call, callFrom } = createTestChannels();
  ensureInstallationIdentity(answerMainWindow, folder);
  const file = join(folder, 'installation.json');
  return { folder, file, callFrom, call: call as (...args: unknown[]) => Promise<IpcResult<DeviceInfo>> };
}

test('an installation keeps its identity across starts', async () => {
  const { folder, file, call } = startInstallation();
  const first = await call('device:get-info');
  expect(first).toMatchObject({ success: true, data: { platform: process.platform } });
  expect(statSync(file).mode & 0o777).toBe(0o600);

  expect(await call('device:set-name', ' Küche ')).toMatchObject({ data: { name: 'Küche' } });
  chmodSync(file, 0o644);
  const later = startInstallation(folder);
  expect(await later.call('device:get-info')).toEqual({
    success: true,
    data: { ...(first.success && first.data), name: 'Küche' },
  });
  expect(statSync(file).mode & 0o777).toBe(0o600);
});

test('the first start takes over the valid parts of the identity from an older version', async () => {
  const folder = createTestFolder();
  const { service, settings } = openTestProfile(join(folder, 'quorvanel.db'));
  settings.setMany({ device_id: DEVICE.id.toUpperCase(), device_name: DEVICE.name, device_created_at: '2026-03-01' });
  service.close();
  const { file } = startInstallation(folder);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({
    version: 1,
    device: { ...DEVICE, createdAt: expect.stringMatching(/^\d{4}-.*\.\d{3}Z$/) },
  });
});

test.each([
  { name: '😀'.repeat(128), error: undefined },
  { name: '😀'.repeat(129), error: 'Device name cannot exceed 128 characters.' },
  { name: 'a\tb', error: 'Device name cannot contain control characters.' },
  { name: ' ', error: 'Device name cannot be empty.' },
  { name: 5, error: 'Device name cannot be empty.' },
])('renaming to $name returns the error $error', async ({ name, error }) => {
  const { call } = startInstallation();
  expect(await call('device:set-name', name)).toMatchObject(error ? { success: false, error } : { data: { name } });
});

test.each([
  'no JSON',
  JSON.stringify({ version: 2, device: DEVICE }),
  JSON.stringify({ version: 1, device: { ...DEVICE, id: 'x' } }),
  JSON.stringify({ version: 1, device: { ...DEVICE, createdAt: '2026-03-01T10:00:00+01:00' } }),
])('the invalid file %s is left unchanged, and works once repaired', async (content) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = createTestFolder();
  writeFileSync(join(folder, 'installation.json'), content);
  const { file, call } = startInstallation(folder);
  expect(await call('device:get-info')).toEqual({ success: false, error: 'Unable to read installation identity.' });
  expect(await call('device:set-name', 'New')).toEqual({ success: false, error: 'Unable to update device name.' });
  expect(readFileSync(file, 'utf8')).toBe(content);
  expect(log).toHaveBeenCalledWith('[device] Installation identity initialization failed:', 'Error');

  writeFileSync(file, JSON.stringify({ version: 1, device: DEVICE }));
  expect(await call('device:get-info')).toMatchObject({ data: DEVICE });
});

test('only the main window may rename the installation', async () => {
  const { callFrom } = startInstallation();
  expect(await callFrom('quick-ask', 'device:set-name', 'Mine')).toMatchObject({ success: false });
});

test.each([
  { host: 'annas-mac.LOCAL', platform: 'darwin', name: 'annas-mac' },
  { host: '.local', platform: 'darwin', name: 'My Mac' },
  { host: '', platform: 'linux', name: 'My Linux Machine' },
  { host: '', platform: 'freebsd', name: 'My Device' },
])('a new installation on $host ($platform) is named $name', ({ host, platform, name }) => {
  expect(getDefaultDeviceName(host, platform)).toBe(name);
});

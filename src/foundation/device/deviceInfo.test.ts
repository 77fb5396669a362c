/*
 * Checks that the device's identity is requested once and shared, and that a failing host leads to
 * the default device. The module keeps its cache in module variables, so each test resets the
 * modules and imports a new copy after installing its fake window.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { installFakeWindow } from '../account/accountPeers.testing';

const DEVICE = { id: 'f3a1', name: 'Desk', platform: 'linux', createdAt: '2026-01-01T00:00:00.000Z' };
const NO_DEVICE = { id: '00000000-0000-0000-0000-000000000000', name: 'Web Browser' };

beforeEach(() => {
  vi.resetModules();
  // Silences the error that the module logs when the host's call rejects.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

test('the host is asked only once, even if several callers wait for its response', async () => {
  const host = installFakeWindow({ 'device:get-info': () => ({ success: true, data: DEVICE }) });
  const { getCachedDeviceId, getDeviceInfo } = await import('./deviceInfo');

  expect(getCachedDeviceId()).toBeNull();
  // The second call starts while the first still waits, so it has to join the pending request
  // instead of finding a cached result.
  expect(await Promise.all([getDeviceInfo(), getDeviceInfo()])).toEqual([DEVICE, DEVICE]);
  expect(await getDeviceInfo()).toEqual(DEVICE);
  expect(getCachedDeviceId()).toBe('f3a1');
  expect(host.invoke).toHaveBeenCalledTimes(1);
});

test('a page gets a default device if the host fails', async () => {
  installFakeWindow({ 'device:get-info': () => Promise.reject(new Error('Wrong sender')) });
  const { getDeviceInfo } = await import('./deviceInfo');
  expect(await getDeviceInfo()).toMatchObject(NO_DEVICE);
});

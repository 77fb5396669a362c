/*
 * Checks that a cloud on this machine counts as online without a network, and that
 * `watchConnection` then reports no changes. For other clouds it must report both changes, until
 * its signal is aborted.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { apiClient } from './apiClient';
import { isOnline, watchConnection } from './connection';

const builtFor = apiClient.getBaseUrl();
// The base URL belongs to the shared client, so it would carry over into the next case.
afterEach(() => apiClient.setBaseUrl(builtFor));

// The last host only begins like a loopback address, so comparing the start of the URL isn't
// enough.
test.each([
  { cloud: 'http://127.0.0.1:8080', online: true, heard: [] },
  { cloud: 'http://localhost:8080/', online: true, heard: [] },
  { cloud: 'http://[::1]:8080', online: true, heard: [] },
  { cloud: 'https://127.0.0.1.example.com', online: false, heard: [false, true] },
])('without a network, $cloud counts as online: $online', ({ cloud, online, heard }) => {
  apiClient.setBaseUrl(cloud);
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  expect(isOnline()).toBe(online);

  const onChange = vi.fn();
  const watching = new AbortController();
  watchConnection(onChange, watching.signal);
  window.dispatchEvent(new Event('offline'));
  window.dispatchEvent(new Event('online'));
  watching.abort();
  // Must not be heard any more; otherwise the last case would end with another false.
  window.dispatchEvent(new Event('offline'));
  expect(onChange.mock.calls.flat()).toEqual(heard);
});

import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { createTestToken } from '../desktop-host/session/createTestToken.testing';
import { verifyStoredSession } from '../desktop-host/session/verifyStoredSession';
import { createFailureServer } from './failureServer';

test.each([
  { code: 'SQLITE_FULL', result: { status: 'profile-disk-full' } },
  { code: 'EACCES', result: { status: 'profile-read-only' } },
  {
    code: 'ERR_DLOPEN_FAILED',
    result: { status: 'cloud-failed', reason: 'The local cloud could not start: no chance' },
  },
  {
    text: 'Could not locate the bindings file. Tried:\n → /app/build/better_sqlite3.node',
    result: { status: 'cloud-failed', reason: expect.stringMatching(/module is missing. .* "npm start", [^/]*$/) },
  },
])('the app gets to know why its cloud cannot start: $result.status', async ({ code, text = 'no chance', result }) => {
  const server = createFailureServer(Object.assign(new Error(text), { code }));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  const session = { access_token: createTestToken({ sub: 'anna', exp: 9_999_999_999 }), refresh_token: 'r' };
  const options = { apiBaseUrl: `http://127.0.0.1:${port}`, sessionStorageKey: 'key' };
  expect(await verifyStoredSession({ key: JSON.stringify(session) }, options)).toEqual(result);
});

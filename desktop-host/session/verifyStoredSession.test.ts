import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestToken } from './createTestToken.testing';
import { type SessionVerification, verifyStoredSession } from './verifyStoredSession';

const KEY = 'sb-home-auth-token';
const NOW_SECONDS = 1_800_000_000;
const ANNA = { sub: ' anna ', exp: NOW_SECONDS + 1 };

let answer = { status: 200, body: '' };
let requests: (string | undefined)[] = [];
const cloud = createServer((request, response) => {
  requests.push(`${request.method} ${request.url} ${request.headers.authorization}`);
  response.writeHead(answer.status, { Location: '/elsewhere' }).end(answer.body);
});

beforeAll(() => once(cloud.listen(0, '127.0.0.1'), 'listening'));
afterAll(() => cloud.close());
beforeEach(() => {
  requests = [];
  vi.spyOn(Date, 'now').mockReturnValue(NOW_SECONDS * 1000 + 999);
});

function verify(stored: Record<string, string>, apiBaseUrl?: string): Promise<SessionVerification> {
  const { port } = cloud.address() as AddressInfo;
  return verifyStoredSession(stored, {
    apiBaseUrl: apiBaseUrl ?? ` http://127.0.0.1:${port}// `,
    sessionStorageKey: KEY,
  });
}

const sessionOf = (claims: object, refreshToken: unknown = 'r') =>
  JSON.stringify({ access_token: createTestToken({ ...claims }), refresh_token: refreshToken });

test.each([
  { session: 'no session for this backend', stored: undefined, status: 'no-session' },
  { session: 'text that is not JSON', stored: 'sb', status: 'session-invalid' },
  { session: 'an array', stored: '[]', status: 'session-invalid' },
  { session: 'no refresh token', stored: sessionOf(ANNA, null), status: 'session-invalid' },
  { session: 'a blank refresh token', stored: sessionOf(ANNA, ' '), status: 'session-invalid' },
  { session: 'a malformed token', stored: '{"access_token":"a.b","refresh_token":"r"}', status: 'session-invalid' },
  { session: 'an unreadable token', stored: '{"access_token":"a.b.c","refresh_token":"r"}', status: 'session-invalid' },
  { session: 'a token without an account', stored: sessionOf({ ...ANNA, sub: ' ' }), status: 'session-invalid' },
  { session: 'a token without an expiry time', stored: sessionOf({ sub: 'anna' }), status: 'session-invalid' },
])('storage with $session is $status, without a request', async ({ stored, status }) => {
  const other = { 'sb-other-auth-token': sessionOf(ANNA) };
  expect(await verify(stored === undefined ? other : { ...other, [KEY]: stored })).toEqual({ status });
  expect(requests).toEqual([]);
});

const me = (user: object) => JSON.stringify({ success: true, data: { user } });

test.each([
  { status: 401, result: 'refresh-required' },
  { status: 403, result: 'refresh-required' },
  { status: 404, result: 'session-invalid' },
  { status: 408, result: 'verification-unavailable' },
  { status: 429, result: 'verification-unavailable' },
  { status: 503, result: 'verification-unavailable' },
  { status: 302, result: 'verification-unavailable' },
  { status: 200, body: '<html>', result: 'verification-unavailable' },
  {
    status: 200,
    body: '{"success":false,"data":{"user":{"id":"anna","email":""}}}',
    result: 'verification-unavailable',
  },
  { status: 200, body: me({ id: 'anna' }), result: 'verification-unavailable' },
  { status: 200, body: me({ id: ' ', email: 'a@b.test' }), result: 'verification-unavailable' },
  { status: 200, body: me({ id: 'ben', email: 'a@b.test' }), result: 'session-invalid' },
])('the response $status $body results in $result', async ({ status, body = me({}), result }) => {
  answer = { status, body };
  expect(await verify({ [KEY]: sessionOf(ANNA) })).toEqual({ status: result });
  expect(requests).toHaveLength(1);
});

test('a session is verified only if the cloud confirms it', async () => {
  answer = { status: 200, body: me({ id: ' anna ', email: ' Anna@Example.org ' }) };
  const stored = { [KEY]: sessionOf(ANNA) };
  expect(await verify(stored)).toEqual({
    status: 'verified',
    identity: { accountId: 'anna', email: 'anna@example.org' },
  });
  expect(requests).toEqual([`GET /v1/auth/me Bearer ${createTestToken(ANNA)}`]);
  expect(await verify(stored, 'http://127.0.0.1:9')).toEqual({ status: 'verification-unavailable' });
  const expired = { [KEY]: sessionOf({ ...ANNA, exp: NOW_SECONDS }) };
  expect(await verify(expired)).toMatchObject({ status: 'verified' });
  // Without a connection, the page can't renew the session, either.
  expect(await verify(expired, 'http://127.0.0.1:9')).toEqual({ status: 'verification-unavailable' });
  answer = { status: 401, body: '' };
  expect(await verify(expired)).toEqual({ status: 'session-expired' });
  // If the clock of the machine is behind, the token itself seems to be valid for hours.
  const behind = JSON.stringify({ ...JSON.parse(stored[KEY]), expires_at: NOW_SECONDS });
  expect(await verify({ [KEY]: behind })).toEqual({ status: 'session-expired' });
  expect(await verify(stored, 'api.example.org')).toEqual({ status: 'configuration-invalid' });
});

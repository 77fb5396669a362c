import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accessTokenSubject, apiClient } from '../../src/foundation/api/apiClient';
import { imApi } from '../../src/messaging/client/imApi';
import {
  clearImInstallationSession,
  ensureImInstallation,
  forgetImInstallation,
} from '../../src/messaging/client/imInstallation';
import { createImCommandId } from '../../src/messaging/client/imRequests';
import { createImTextContent } from '../../src/messaging/durable/imText';
import { openTestCloud } from '../testClient.testing';

let accountId: string;
let requests: string[];

beforeEach(async () => {
  const { cloud, signIn } = await openTestCloud();
  const { token } = await signIn();
  accountId = accessTokenSubject(token) ?? '';
  apiClient.setBaseUrl(cloud.url);
  apiClient.setAccessToken(token);
  vi.stubGlobal('window', {});
  vi.stubGlobal('navigator', { userAgent: '', platform: '' });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  requests = [];
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    requests.push(`${init.method} ${new URL(url).pathname}`);
    return fetch(url, init);
  });
});

afterEach(() => {
  clearImInstallationSession();
  apiClient.clearTokens();
});

test('a device registers once, signs each request, and signs again if the server requires a nonce', async () => {
  const [session, same] = await Promise.all([ensureImInstallation(accountId), ensureImInstallation(accountId)]);
  expect(same).toBe(session);
  expect(requests).toEqual(['POST /v1/im/installations/challenges', 'POST /v1/im/installations']);

  const saved = await imApi.ensureSaved(session, createImCommandId());
  if (!saved.success) throw new Error(saved.error.message);
  expect(saved.data).toMatchObject({ kind: 'saved' });
  const message = {
    clientMessageId: createImCommandId(),
    content: createImTextContent('Flour, water, salt', createImCommandId()),
    idempotencyKey: createImCommandId(),
  };
  const first = await imApi.sendMessage(session, String(saved.data?.id), message);
  expect(await imApi.sendMessage(session, String(saved.data?.id), message)).toEqual(first);

  clearImInstallationSession();
  requests = [];
  const next = await ensureImInstallation(accountId);
  expect([next.installationId, requests]).toEqual([session.installationId, []]);
});

test('a registration whose response was lost is sent again with the same challenge', async () => {
  const { fetch } = globalThis;
  let isLost = false;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await fetch(url, init);
    if (isLost || !url.endsWith('/installations')) return reply;
    isLost = true;
    throw new TypeError('Failed to fetch');
  });
  await expect(ensureImInstallation(accountId)).rejects.toMatchObject({ code: 'NETWORK_ERROR' });
  await ensureImInstallation(accountId);
  const registrations = ['POST /v1/im/installations', 'POST /v1/im/installations'];
  expect(requests).toEqual(['POST /v1/im/installations/challenges', ...registrations]);
});

test('no request is sent with the token of another account, and an invalid response becomes a failure', async () => {
  const session = await ensureImInstallation(accountId);
  requests = [];
  const stranger = await imApi.conversations({ ...session, accountId: 'somebody else' });
  expect(stranger).toMatchObject({ success: false, error: { code: 'REQUEST_SETUP_FAILED' } });
  expect(requests).toEqual([]);

  vi.stubGlobal('fetch', async () => Response.json({ success: true, data: { items: [{}], next_cursor: '' } }));
  expect(await imApi.conversations(session)).toMatchObject({
    error: { code: 'IM_PROTOCOL_INVALID', message: 'conversations.items[0].id: expected string' },
  });
});

test('a forgotten installation gets a new key', async () => {
  const session = await ensureImInstallation(accountId);
  await forgetImInstallation(session);
  const next = await ensureImInstallation(accountId);
  expect(next.key.publicKeyThumbprint).not.toBe(session.key.publicKeyThumbprint);
});

/*
 * Runs the browser's own API modules against a local cloud, through one session from a failed
 * sign-in to signing out. The cloud starts first and its address goes into the environment; only
 * then does the test import the modules, so that they see this address. The steps build on each
 * other: the account, its token and the captured identity are used by the later calls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeLocalStorage, installFakeWindow } from '../src/foundation/account/accountPeers.testing';
import { cut, text } from './replyScript';
import { type Cloud, fail, startCloud } from './startCloud';

let cloud: Cloud;

beforeEach(async () => {
  cloud = await startCloud();
  vi.stubEnv('API_BASE_URL', cloud.url);
  vi.stubEnv('AUTH_BACKEND_URL', cloud.url);
  // Empties the module cache, so that the imports inside the test evaluate the modules again with
  // the stubbed addresses.
  vi.resetModules();
  installFakeLocalStorage();
  installFakeWindow();
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await cloud.close();
});

test('the pages sign up, refresh a refused token, stream a chat and sign out', async () => {
  const { authService } = await import('../src/foundation/account/authService');
  const { apiClient } = await import('../src/foundation/api/apiClient');
  const { supabase } = await import('../src/foundation/account/supabase');
  const { readSseDataFrames } = await import('../src/foundation/api/eventStream');
  const { conversationsApi } = await import('../src/foundation/api/conversationsApi');
  apiClient.setRefreshHandler(async () => (await supabase?.refreshSession())?.data.session?.access_token ?? null);

  // The cloud is new and has no such account yet, so the same details fail here and work after
  // registration.
  const wrong = await authService.login('ann@example.com', 'secret words');
  expect(wrong).toMatchObject({ ok: false, error: { code: 'invalid_credentials' } });
  const registration = await authService.register('ann@example.com', 'secret words', 'Ann');
  expect(registration).toMatchObject({ ok: true, data: { user: { email: 'ann@example.com', display_name: 'Ann' } } });
  const identity = apiClient.captureAccountIdentity() ?? undefined;
  expect(await authService.restoreSession()).toMatchObject({ display_name: 'Ann' });

  // Only the next request for the list is refused. The client has to refresh the token and repeat
  // the request for `list` to succeed.
  cloud.once('GET /v1/conversations', fail(401, 'AUTH_EXPIRED'));
  const list = await conversationsApi.list();
  expect(list).toMatchObject({ success: true, data: { items: [], has_more: false } });
  expect(identity && apiClient.isAccountIdentityCurrent(identity)).toBe(true);

  const received: string[] = [];
  // The connection is cut only after both pieces have arrived. Without this wait, the cut could
  // overtake the text.
  cloud.reply([text('Hel'), text('lo'), () => vi.waitFor(() => expect(received).toHaveLength(2)), cut()]);
  const reply = await apiClient.streamSSE(
    '/v1/chat/completions',
    { conversation_id: 'c1', prompt: 'Hi' },
    undefined,
    identity,
  );
  // Reading starts without an `await`, and the assertion below then expects the cut to surface as
  // an error instead of a normal end.
  const reading = (async () => {
    if (reply.body) for await (const data of readSseDataFrames(reply.body)) received.push(data);
  })();
  await expect(reading).rejects.toThrow();
  expect(received.map((data) => JSON.parse(data).event.delta)).toEqual(['Hel', 'lo']);

  await authService.logout();
  expect(await conversationsApi.list()).toMatchObject({ success: false, error: { code: 'AUTH_MISSING' } });
});

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useChatStore } from '../src/chat/chatStore';
import { initialChatState } from '../src/chat/initialChatState';
import { installFakeWindow } from '../src/foundation/account/accountPeers.testing';
import { useUserStore } from '../src/foundation/account/userStore';
import { apiClient } from '../src/foundation/api/apiClient';
import { buildDataExport } from '../src/settings/data/buildDataExport';
import { loadStorageUsage } from '../src/settings/storage/loadStorageUsage';
import { saveExport } from '../src/workspace/export/saveExport';
import { type Cloud, fail, startCloud } from './startCloud';

vi.mock('../src/workspace/export/saveExport', () => ({ saveExport: vi.fn() }));

const MESSAGES = 250;
let cloud: Cloud;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(saveExport).mockClear();
  cloud = await startCloud();
  installFakeWindow({
    'db:messages:list': () => ({ success: true, data: [] }),
    'db:messages:has-unsynced': () => ({ success: true, data: false }),
    'db:sync-log:unsynced-row-ids': () => ({ success: true, data: [] }),
  });
  const body = JSON.stringify({ email: 'ann@example.com', password: 'secret words' });
  const session = await fetch(`${cloud.url}/auth/v1/signup`, { method: 'POST', body }).then((reply) => reply.json());
  apiClient.setBaseUrl(cloud.url);
  apiClient.setAccessToken(session.access_token);
  useUserStore.setState({ isGuest: false, currentUser: { id: 'ann', name: 'Ann', email: 'ann@example.com' } as never });
  useChatStore.setState(initialChatState());
});

afterEach(() => cloud.close());

test('the export contains all messages of the cloud, and the conversations that exist only locally', async () => {
  const chat = useChatStore.getState();
  const localId = chat.createConversation();
  const message = (index: number) => ({
    id: `m${index}`,
    conversation_id: 'c1',
    role: 'user',
    content: `Message ${index}`,
    status: 'complete',
    created_at: new Date(index).toISOString(),
    meta: { client: { connectorReferences: ['secret'], kept: true } },
  });
  await apiClient.post('/v1/conversations', { id: 'c1', title: 'In the cloud', kind: 'chat' });
  const { messages } = cloud.account('ann@example.com');
  for (let index = 0; index < MESSAGES; index += 1) messages.set(`m${index}`, message(index));

  const progress = vi.fn();
  await buildDataExport(progress);
  const [file, name] = vi.mocked(saveExport).mock.calls[0] ?? [];
  const data = JSON.parse((await file?.text()) ?? '');
  expect(name).toBe(`quorvanel-export-${new Date().toISOString().slice(0, 10)}.json`);
  expect(data.conversations.map((it: { id: string }) => it.id)).toEqual(['c1', localId]);
  expect(data.conversations[0].messages.map((it: { id: string }) => it.id)).toEqual(
    Array.from({ length: MESSAGES }, (_, index) => `m${index}`),
  );
  expect(await file?.text()).not.toContain('secret');
  expect(progress.mock.calls).toEqual([
    [1, 2],
    [2, 2],
  ]);
});

test("if something can't be loaded, the export fails without creating a file", async () => {
  cloud.once('GET /v1/conversations', fail(500, 'BROKEN'));
  await expect(buildDataExport(() => {})).rejects.toThrow();
  expect(saveExport).not.toHaveBeenCalled();
});

test("the storage usage is computed from the list of files, even if the cloud can't return the total", async () => {
  const form = new FormData();
  form.set('file', new File(['four'], 'a.txt', { type: 'text/plain' }));
  const headers = apiClient.authHeader();
  await fetch(`${cloud.url}/v1/uploads`, { method: 'POST', body: form, headers: headers as Record<string, string> });
  cloud.once('GET /v1/uploads/storage', fail(500, 'BROKEN'));
  expect(await loadStorageUsage()).toEqual({
    storage: null,
    files: { bytes: 4, count: 1 },
    images: { bytes: 0, count: 0 },
  });
});

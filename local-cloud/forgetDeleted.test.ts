import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { forgetDeleted } from './forgetDeleted';
import { openTestCloud } from './testClient.testing';

const DAY_MS = 24 * 3_600_000;
const FILE = { name: 'Saffron.txt', mime_type: 'text/plain', data_url: `data:;base64,${btoa('Saffron')}` };

async function openChat(file?: string) {
  const { cloud, signIn } = await openTestCloud({ file });
  const { ask } = await signIn();
  await ask('POST /v1/conversations', { id: 'c1', title: 'Saffron rice' });
  const turn = { conversation_id: 'c1', user_message_id: 'm1', attachments: [FILE] };
  await ask('POST /v1/chat/completions', { ...turn, prompt: 'Saffron?' }).catch(() => {}); // a stream, not JSON
  const sent = { id: 'm1', conversation_id: 'c1', role: 'user', content: 'Saffron?' };
  await ask('POST /v1/sync/push', { changes: [{ table: 'chat.messages', data: sent }] });
  const files = async () => (await ask('GET /v1/uploads/library')).data.items;
  return { cloud, ask, files, account: cloud.account('mara@example.com') };
}

test('thirty days after a deletion, nothing of it is left on the disk, but other devices can undo it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'local-cloud-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { cloud, ask, account } = await openChat(join(folder, 'cloud.db'));
  await ask('POST /v1/projects', { id: 'p1', name: 'Saffron' });
  await ask('POST /v1/memories', { conversation_id: 'c1', content: 'Likes saffron' });
  await ask('PATCH /v1/conversations/c1', { title: 'Saffron' });
  await ask('DELETE /v1/conversations/c1');
  const deletedAt = '2020-01-01T00:00:00.000Z'; // by the wrong clock of a device
  const project = { id: 'p1', name: 'Saffron', deleted_at: deletedAt };
  await ask('POST /v1/sync/push', { changes: [{ table: 'chat.projects', data: project }] });

  const now = Date.now();
  const isForgotten = (days: number) => forgetDeleted(account, now + days * DAY_MS);
  expect([0, 29, 31, 62].map(isForgotten)).toEqual([false, false, true, false]);
  const { data } = await ask('GET /v1/sync/pull?since=0');
  expect(data.items).toContainEqual(expect.objectContaining({ row_id: 'm1', operation: 'DELETE' }));
  expect((await ask('GET /v1/conversations/c1')).data.deleted_at).toBeTruthy();
  const versions = { title: '2020-01-01T00:00:00.000Z', deleted_at: new Date(now + DAY_MS).toISOString() };
  const restored = { id: 'c1', title: 'Rice', deleted_at: null, field_versions: versions };
  await ask('POST /v1/sync/push', { changes: [{ table: 'chat.conversations', data: restored }] });
  expect((await ask('GET /v1/conversations/c1')).data).toMatchObject({ title: 'Rice', deleted_at: null });
  await cloud.close();
  const left = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  for (const { parentPath, name } of left)
    expect(readFileSync(join(parentPath, name), 'latin1')).not.toMatch(/saffron/i);
});

test('a file that only a deleted chat contains is deleted with "Delete file"', async () => {
  const { ask, files, account } = await openChat();
  const [{ id, url }] = await files();
  await ask('DELETE /v1/conversations/c1');
  await ask(`DELETE /v1/uploads/${id}`);
  expect((await fetch(url)).status).toBe(404);
  expect(account.files.size).toBe(0);
});

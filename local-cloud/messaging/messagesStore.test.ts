import 'fake-indexeddb/auto';
import { randomUUID } from 'node:crypto';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useUserStore } from '../../src/foundation/account/userStore';
import { apiClient } from '../../src/foundation/api/apiClient';
import { classifyImFailure } from '../../src/messaging/durable/classifyImFailure';
import { imOutboxStore } from '../../src/messaging/durable/imOutboxStore';
import type { ImWindowItem } from '../../src/messaging/imState';
import { useImStore } from '../../src/messaging/imStore';
import { watchImAccount } from '../../src/messaging/watchImAccount';
import { watchImAvailability } from '../../src/messaging/watchImAvailability';
import { fail } from '../startCloud';
import { openTestCloud } from '../testClient.testing';
import { textContent } from './conversationChanges';
import { openDevice, type TestCloud } from './signedDevice.testing';
import { signInToMessages } from './signInToMessages.testing';

const im = () => useImStore.getState();
let world: TestCloud;
let noor: Awaited<ReturnType<typeof openDevice>>;
let maraId: string;

beforeEach(async () => {
  world = await openTestCloud();
  noor = await openDevice(world, 'noor@example.com');
  await noor.send('PUT /v1/im/me/handle', { handle: 'noor_b' });
  maraId = await signInToMessages(world);
  await im().hydrate(maraId);
  expect(im()).toMatchObject({ status: 'ready', failure: null });
});

afterEach(() => {
  im().clear();
  apiClient.clearTokens();
});

const textOf = (item: ImWindowItem) => (item.kind === 'server' ? item.message : item).content.fallback_text;
const shown = (id: string) =>
  im().messageWindows[id]?.items.map((item) => `${item.kind === 'server' ? '' : '… '}${textOf(item)}`);
const say = (text: string) => ({
  client_message_id: randomUUID(),
  content: textContent(text),
  reply_to_message_id: null,
});

async function openDirect(): Promise<string> {
  const id = await im().createDirect('noor_b');
  if (!id) throw new Error('No conversation');
  await im().loadMessages(id);
  return id;
}

test('nothing is missing when the other side wrote while my own message was on its way', async () => {
  const id = await openDirect();
  const path = `/v1/im/conversations/${id}`;
  await noor.send(`POST ${path}/messages`, say('one'));
  await im().recoverDifference();
  await noor.send(`POST ${path}/messages`, say('two'));
  expect(await im().sendText(id, ' three ')).toBe(true);
  await vi.waitFor(() => expect(shown(id)).toEqual(['one', 'three']));
  await im().recoverDifference();
  expect(shown(id)).toEqual(['one', 'two', 'three']);
  expect(im().syncStatus).toBe('idle');
});

test('without the cloud messages wait, and leave in the order in which they were written', async () => {
  const id = await openDirect();
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch');
  });
  vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  for (const text of ['one', 'two', 'three']) await im().sendText(id, text);
  vi.mocked(Date.now).mockRestore();
  await vi.waitFor(() => expect(im().messageWindows[id]?.items.at(-1)).toMatchObject({ errorCode: 'NETWORK_ERROR' }));
  expect(shown(id)).toEqual(['… one', '… two', '… three']);

  // The app ends and starts again.
  im().clear();
  vi.stubGlobal('fetch', fetch);
  await im().hydrate(maraId);
  await vi.waitFor(() => expect(shown(id)).toEqual(['one', 'two', 'three']));
  const { data } = await noor.send(`GET /v1/im/conversations/${id}/messages`);
  expect(data.items).toHaveLength(3);
});

test('a message is sent once when Messages start anew while it is being stored', async () => {
  const id = await openDirect();
  const { put } = imOutboxStore;
  vi.spyOn(imOutboxStore, 'put').mockImplementationOnce(async (command) => {
    await put(command);
    await im().hydrate(maraId, true);
  });
  expect(await im().sendText(id, 'Hello')).toBe(true);
  await vi.waitFor(() => expect(shown(id)).toEqual(['Hello']));
});

test('the next message leaves after the one that has just failed', async () => {
  const id = await openDirect();
  world.cloud.once(`POST /v1/im/conversations/${id}/messages`, fail(503, 'BUSY'));
  await im().sendText(id, 'question');
  await im().sendText(id, 'answer');
  await vi.waitFor(() => expect(shown(id)).toEqual(['question', 'answer']));
});

/** Begins something whose answer comes only when it is let in. */
async function beginSlowly(work: () => Promise<void>): Promise<() => Promise<void>> {
  const { fetch } = globalThis;
  const answered = vi.fn();
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await fetch(url, init);
    answered();
    await arrival;
    return reply;
  });
  const done = work();
  await vi.waitFor(() => expect(answered).toHaveBeenCalled());
  vi.stubGlobal('fetch', fetch);
  return () => {
    arrive();
    return done;
  };
}

test.each(['Direct', 'Group'])('a %s shows what came while its first page was on its way', async (kind) => {
  const id = (await (kind === 'Group' ? im().createGroup('Bakers', ['noor_b']) : im().createDirect('noor_b'))) ?? '';
  const letIn = await beginSlowly(() => im().loadMessages(id));
  const revision = kind === 'Group' ? { membership_revision: '1' } : {};
  await noor.send(`POST /v1/im/conversations/${id}/messages`, { ...say('news'), ...revision });
  await im().recoverDifference();
  await letIn();
  expect(shown(id)).toEqual(['news']);
});

test('a page of the list takes back no news', async () => {
  const id = (await im().createDirect('noor_b')) ?? '';
  useImStore.setState({ hasMoreConversations: true, nextConversationCursor: '~' });
  const letIn = await beginSlowly(() => im().loadMoreConversations());
  await noor.send(`POST /v1/im/conversations/${id}/messages`, say('news'));
  await im().recoverDifference();
  await letIn();
  expect(im().conversations[id]).toMatchObject({ unread_count: '1', last_message: { fallback_text: 'news' } });
});

test('a refused message can be discarded, and is not sent by itself again', async () => {
  const id = await openDirect();
  world.cloud.once(`POST /v1/im/conversations/${id}/messages`, {
    status: 400,
    body: { success: false, error: { code: 'TOO_RUDE', message: '' } },
  });
  await im().sendText(id, 'Hm');
  await vi.waitFor(() => expect(im().messageWindows[id]?.items[0]).toMatchObject({ isRefused: true }));
  await im().recoverOutbox();
  expect(shown(id)).toEqual(['… Hm']);
  const [item] = im().messageWindows[id]?.items ?? [];
  expect(await im().discardSend(id, item?.kind === 'outgoing' ? item.localId : '')).toBe(true);
  expect(shown(id)).toEqual([]);
});

test('a Group lives through changes of its members, and goes only when the cloud no longer has it', async () => {
  const id = (await im().createGroup(' Bakers ', ['@Noor_B', 'noor_b'])) ?? '';
  const path = `/v1/im/conversations/${id}`;
  expect(im().conversations[id]).toMatchObject({ group: { title: 'Bakers', member_count: '2' } });
  await im().loadMessages(id);
  await im().loadGroupMembers(id);
  await im().loadGroupMessagePins(id);
  await im().sendText(id, 'Bread');
  await vi.waitFor(() => expect(shown(id)).toEqual(['Bread']));
  const [first] = im().messageWindows[id]?.items ?? [];
  const messageId = first?.kind === 'server' ? first.message.id : '';
  // The feed tells of the pin while it is still being checked, and the pins are asked for once more.
  const { fetch } = globalThis;
  let slowAnswers = 0;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await fetch(url, init);
    if (!url.endsWith('/pins') || slowAnswers === 2) return reply;
    slowAnswers += 1;
    void im().recoverDifference();
    await setTimeout(100 * slowAnswers);
    return reply;
  });
  expect(await im().setGroupMessagePin(id, messageId, true)).toBe(true);

  world.cloud.once(`PUT ${path}/pins/gone`, {
    status: 404,
    body: { success: false, error: { code: 'NOT_FOUND', message: '' } },
  });
  expect(await im().setGroupMessagePin(id, 'gone', true)).toBe(false);
  expect(im().conversations[id]).toBeDefined();

  const other = im().groupMemberWindows[id]?.items.find(({ actor }) => !actor.is_you);
  const otherId = other?.actor.id ?? '';
  expect(await im().setGroupMemberRole(id, otherId, 'admin')).toBe(true);
  await im().sendText(id, 'Cake');
  await vi.waitFor(() => expect(shown(id)).toEqual(['Bread', 'Cake']));
  expect(await im().removeGroupMember(id, otherId)).toBe(true);
  expect(im().groupMemberWindows[id]?.items).toHaveLength(1);
  expect(im().conversations[id]).toMatchObject({ group: { member_count: '1' } });
  // Whoever shows the members asks for them again, and they stay in sight until then.
  await im().recoverDifference();
  expect(im().groupMemberWindows[id]).toMatchObject({ status: 'idle', items: [{ role: 'owner' }] });
});

test('pins that are set one right after the other on a slow line all arrive', async () => {
  const id = (await im().createGroup('Bakers', ['noor_b'])) ?? '';
  await im().loadMessages(id);
  await im().loadGroupMessagePins(id);
  for (const text of ['one', 'two', 'three']) await im().sendText(id, text);
  await vi.waitFor(() => expect(shown(id)).toEqual(['one', 'two', 'three']));
  const messages =
    im().messageWindows[id]?.items.flatMap((item) => (item.kind === 'server' ? item.message.id : [])) ?? [];
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await fetch(url, init);
    await setTimeout(100);
    return reply;
  });
  const pins = messages.map(async (messageId, index) => {
    await setTimeout(60 * index);
    return im().setGroupMessagePin(id, messageId, true);
  });
  expect(await Promise.all(pins)).toEqual([true, true, true]);
});

test('a Group shows all its news, also after a reader has looked at older pages meanwhile', async () => {
  const id = (await im().createGroup('Bakers', ['noor_b'])) ?? '';
  const write = (text: string) =>
    noor.send(`POST /v1/im/conversations/${id}/messages`, { ...say(text), membership_revision: '1' });
  const { data: first } = await write('first');
  for (let index = 0; index < 45; index++) await write(`${index}`);
  await noor.send(`PUT /v1/im/conversations/${id}/messages/${first.id}/reactions/${encodeURIComponent('👍')}`);
  await im().recoverDifference();
  await im().loadMessages(id);
  expect(shown(id)?.[0]).toBe('6');

  await write('news');
  await im().loadMessages(id, true);
  await im().recoverDifference();
  expect([shown(id)?.[0], shown(id)?.at(-1), shown(id)?.length]).toEqual(['first', 'news', 47]);
});

test('a reaction shows at once and ends in the last wish; a saved message is copied once', async () => {
  const id = await openDirect();
  await noor.send(`POST /v1/im/conversations/${id}/messages`, say('Bread'));
  await im().recoverDifference();
  const [item] = im().messageWindows[id]?.items ?? [];
  const messageId = item?.kind === 'server' ? item.message.id : '';
  const toggled = [im().toggleReaction(id, messageId, '👍'), im().toggleReaction(id, messageId, '👍')];
  expect(await Promise.all(toggled)).toEqual([true, true]);
  expect(im().messageWindows[id]?.items[0]).toMatchObject({ message: { reactions: { items: [] } } });

  const savedId = await im().saveMessage(id, messageId);
  await im().saveMessage(id, messageId);
  expect(shown(savedId ?? '')).toEqual(['Bread']);
});

test('a revoked device registers again by itself, and keeps what is on the screen', async () => {
  const id = await openDirect();
  await noor.send(`POST /v1/im/conversations/${id}/messages`, say('Hello'));
  await im().recoverDifference();
  const before = im().session;
  world.cloud.once('GET /v1/im/sync', {
    status: 403,
    body: { success: false, error: { code: 'IM_INSTALLATION_REVOKED', message: '' } },
  });
  await im().recoverDifference();
  expect(im().session?.installationId).not.toBe(before?.installationId);
  expect([im().status, shown(id)]).toEqual(['ready', ['Hello']]);
});

test.each([
  ['a cloud that is busy', 503, 'BUSY'],
  ['a token that could not be renewed', 401, 'AUTH_EXPIRED'],
])('%s when Messages open is worth another try', async (_what, status, code) => {
  world.cloud.once('GET /v1/im/bootstrap', fail(status, code));
  await im().hydrate(maraId, true);
  expect([im().status, classifyImFailure(im().failure)]).toEqual(['error', 'retryable']);
});

test('Groups go when the account loses them, and come back with them', async () => {
  const stop = watchImAccount();
  const id = (await im().createGroup('Bakers', ['noor_b'])) ?? '';
  const { messages } = useUserStore.getState().accountFeatures;
  useUserStore.setState({ accountFeatures: { messages: { ...messages, groupsEnabled: false } } });
  expect(im().conversations[id]).toBeUndefined();
  await im().recoverDifference();
  expect(im().conversations[id]).toBeUndefined();
  useUserStore.setState({ accountFeatures: { messages } });
  await vi.waitFor(() => expect(im().conversations[id]).toBeDefined());
  stop();
});

test('Messages are switched off once the cloud no longer has them for the account', async () => {
  const stop = watchImAvailability();
  const isEnabled = () => useUserStore.getState().accountFeatures.messages.enabled;
  const refuse = (code: string) =>
    world.cloud.once('GET /v1/im/sync', { status: 403, body: { success: false, error: { code, message: '' } } });
  refuse('FORBIDDEN');
  await im().recoverDifference();
  expect(isEnabled()).toBe(true);
  refuse('IM_NOT_AVAILABLE');
  await im().recoverDifference();
  expect(isEnabled()).toBe(false);
  stop();
});

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeLocalStorage, installFakeWindow } from '../src/foundation/account/accountPeers.testing';
import { useUserStore } from '../src/foundation/account/userStore';
import { accessTokenSubject, apiClient } from '../src/foundation/api/apiClient';
import { useToastStore } from '../src/foundation/toastStore';
import { useFileLibraryStore } from '../src/library/fileLibraryStore';
import { useNotebookStore } from '../src/library/notebookStore';
import { COMMUNITY_PAGE_SIZE } from '../src/messaging/community/communityPages';
import { useCommunityStore } from '../src/messaging/community/communityStore';
import { useShareLinkStore } from '../src/workspace/share/shareLinkStore';
import { openTestCloud } from './testClient.testing';

// The test itself brings the conversation to the cloud.
vi.mock('../src/sync/cloudSync', () => ({ forceSync: async () => {} }));
vi.mock('../src/sync/unsyncedIds', () => ({ hasUnsyncedMessages: async () => false }));

const share = useShareLinkStore.getState;
const community = useCommunityStore.getState;
const notebooks = useNotebookStore.getState;
let { ask, token } = {} as Awaited<ReturnType<Awaited<ReturnType<typeof openTestCloud>>['signIn']>>;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  installFakeWindow();
  const { cloud, signIn } = await openTestCloud();
  ({ ask, token } = await signIn());
  apiClient.setBaseUrl(cloud.url);
  apiClient.setAccessToken(token);
  const id = accessTokenSubject(token);
  useUserStore.setState({ isAuthenticated: true, currentUser: { id } as never });
});

afterEach(() => {
  share().closeShareModal();
  community().clear();
  notebooks().clear();
  apiClient.clearTokens();
  vi.unstubAllGlobals();
});

/**
 * Delivers each POST, but loses its response. `copies`: how often the browser sends it, to a cloud that doesn't notice.
 * With `isCut`, nothing else arrives either. With `keepsKey`, the cloud notices.
 */
function loseResponses({ copies = 1, isCut = false, keepsKey = false } = {}): () => void {
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (init.method !== 'POST' && !isCut) return fetch(url, init);
    const { 'Idempotency-Key': _key, ...headers } = init.headers as Record<string, string>;
    const sent = keepsKey ? init : { ...init, headers };
    if (init.method === 'POST') for (let copy = 0; copy < copies; copy++) await fetch(url, sent);
    throw new TypeError('Failed to fetch');
  });
  return () => vi.stubGlobal('fetch', fetch);
}

/** What the user creates. `create` resolves to the id or URL that the app shows, `list` to all that the cloud has. */
const KINDS: Record<string, () => Promise<{ create(): Promise<unknown>; list: string; field?: string }>> = {
  async 'a public link'() {
    await ask('POST /v1/conversations', { id: 'c1', title: 'Bread', kind: 'chat' });
    const data = { id: 'm1', conversation_id: 'c1', role: 'user', content: 'Rye?' };
    await ask('POST /v1/sync/push', { changes: [{ table: 'chat.messages', operation: 'INSERT', data }] });
    share().openShareModal('c1');
    const create = async () => {
      await share().createLink([]);
      return share().createdUrl;
    };
    return { create, list: 'GET /v1/shares', field: 'url' };
  },
  async 'a discussion'() {
    const create = async () => (await community().createDiscussion({ title: 'Salt', body: ' Early or late? ' }))?.id;
    return { create, list: 'GET /v1/community/feed?scope=following' };
  },
  async 'a reply'() {
    const { data } = await ask('GET /v1/community/feed?scope=discover');
    const { id } = data.items.find((it: { reply_count: number }) => it.reply_count > 100);
    await community().loadReplies(id);
    const create = async () => (await community().createReply({ discussionId: id, body: 'Late ' }))?.id;
    return { create, list: `GET /v1/community/discussions/${id}/replies?limit=200` };
  },
  async 'a notebook'() {
    const create = async () => (await notebooks().createNotebook({ title: 'Cheese' }))?.id;
    return { create, list: 'GET /v1/notebooks' };
  },
  async 'a source of a notebook'() {
    const id = (await notebooks().createNotebook({ title: 'Cheese' }))?.id ?? '';
    notebooks().openNotebook(id);
    const file = new File(['It melts at 60 °C.'], 'raclette.md');
    const create = async () => (await notebooks().uploadSources([file])) && notebooks().sources[0]?.id;
    return { create, list: `GET /v1/notebooks/${id}/sources` };
  },
};

/** What only the cloud protects against being created twice. */
const SIMPLE_KINDS: typeof KINDS = {
  async 'an uploaded file'() {
    const { uploadFiles } = useFileLibraryStore.getState();
    const create = async () => {
      await uploadFiles([new File(['It melts at 60 °C.'], 'raclette.md')]);
      return useFileLibraryStore.getState().items[0]?.id;
    };
    return { create, list: 'GET /v1/uploads/library' };
  },
  async 'an answer by the AI'() {
    await community().hydrate();
    const { id = '' } = (await community().createDiscussion({ title: 'Salt', body: 'Early or late?' })) ?? {};
    const create = async () => {
      await community().askQuorvanel({ discussionId: id, mode: 'summary' });
      await vi.waitFor(() => expect(community().aiStreams[id]).toBeUndefined());
      return community().repliesByDiscussion[id]?.items[0]?.id;
    };
    return { create, list: `GET /v1/community/discussions/${id}/replies` };
  },
};

async function begin(kind: string) {
  const { create, list, field = 'id' } = (await { ...KINDS, ...SIMPLE_KINDS }[kind]?.()) ?? expect.fail();
  const inCloud = async () => (await ask(list)).data.items.map((item: object) => Reflect.get(item, field));
  const before = await inCloud();
  return { create, added: async () => (await inCloud()).filter((it: unknown) => !before.includes(it)) };
}

test.each(Object.keys(KINDS))('%s whose response is lost is shown, and exists once', async (kind) => {
  const { create, added } = await begin(kind);
  const repair = loseResponses({ copies: 3 });
  const created = await create();
  repair();
  expect(await added()).toEqual([created]);
});

test.each(Object.keys(KINDS))('%s that may exist is found by the next try', async (kind) => {
  const { create, added } = await begin(kind);
  const repair = loseResponses({ isCut: true });
  expect(await create()).toBeFalsy();
  expect(share().error ?? useToastStore.getState().toast?.message).toMatch(/^The server didn't respond/);
  repair();
  const [first] = await added();
  expect([await create(), await added()]).toEqual([first, [first]]);
});

test('a reply that may exist is found by the next try, even if it is already shown with a later one', async () => {
  const { id = '' } = (await community().createDiscussion({ title: 'Salt', body: 'Early or late?' })) ?? {};
  const reply = (body: string) => ask(`POST /v1/community/discussions/${id}/replies`, { body, mentions_zibbo: true });
  for (let number = 1; number <= COMMUNITY_PAGE_SIZE; number++) await reply(String(number));
  await community().loadReplies(id);
  const create = () => community().createReply({ discussionId: id, body: 'Late' });
  const repair = loseResponses({ isCut: true });
  expect(await create()).toBeNull();
  repair();
  await reply('Early');
  await community().refreshFromRealtime({ action: 'reply_created' });
  await create();
  const { data } = await ask(`GET /v1/community/discussions/${id}/replies?limit=200`);
  expect(data.items.filter(({ body }: { body: string }) => body === 'Late')).toHaveLength(1);
});

test.each(Object.keys(KINDS))('%s whose request arrives only after the next try exists once', async (kind) => {
  const { create, added } = await begin(kind);
  const { fetch } = globalThis;
  const late: (() => Promise<unknown>)[] = [];
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (init.method !== 'POST' || late.length > 0) return fetch(url, init);
    late.push(() => fetch(url, { ...init, signal: null }));
    throw new DOMException('The server does not answer.', 'TimeoutError');
  });
  expect(await create()).toBeFalsy();
  const created = await create();
  await late[0]?.();
  expect(await added()).toEqual([created]);
});

/** What is imported from now on behaves as after a restart of the app. */
async function restartApp(): Promise<void> {
  vi.resetModules();
  const next = await import('../src/foundation/api/apiClient');
  next.apiClient.setBaseUrl(apiClient.getBaseUrl());
  next.apiClient.setAccessToken(token);
}

test('after a restart of the app, a chat does not get the public link of another one with the same title', async () => {
  installFakeLocalStorage();
  const { create } = await begin('a public link');
  await ask('POST /v1/conversations', { id: 'c2', title: 'Bread', kind: 'chat' });
  const data = { id: 'm2', conversation_id: 'c2', role: 'user', content: 'Spelt?' };
  await ask('POST /v1/sync/push', { changes: [{ table: 'chat.messages', operation: 'INSERT', data }] });
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  expect(await create()).toBeNull();
  vi.stubGlobal('fetch', fetch);
  share().openShareModal('c2');
  const other = await create();

  await restartApp();
  const { useShareLinkStore: next } = await import('../src/workspace/share/shareLinkStore');
  next.getState().openShareModal('c1');
  await next.getState().createLink([]);
  const { data: links } = await ask('GET /v1/shares');
  expect(links.items.map(({ url }: { url: string }) => url)).toEqual([next.getState().createdUrl, other]);
});

test('a notebook that may exist is found by the next try after a restart of the app', async () => {
  installFakeLocalStorage();
  const { create, added } = await begin('a notebook');
  const repair = loseResponses({ isCut: true });
  await create();
  repair();
  await restartApp();
  const next = await import('../src/library/notebookStore');
  const found = await next.useNotebookStore.getState().createNotebook({ title: 'Cheese' });
  expect(await added()).toEqual([found?.id]);
});

test('a public link that may have existed and was revoked can be created again', async () => {
  const { create, added } = await begin('a public link');
  const repair = loseResponses({ isCut: true, keepsKey: true });
  await create();
  repair();
  const { data } = await ask('GET /v1/shares');
  await ask(`DELETE /v1/shares/${data.items[0].id}`);
  expect(await added()).toEqual([]);
  const created = await create();
  expect(await added()).toEqual([created]);
});

test.each(['a public link', ...Object.keys(SIMPLE_KINDS)])(
  '%s whose request is repeated by the browser exists once',
  async (kind) => {
    const { create, added } = await begin(kind);
    const { fetch } = globalThis;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (init.method === 'POST') await fetch(url, init);
      return fetch(url, init);
    });
    const created = await create();
    expect(await added()).toEqual([created]);
  },
);

/*
 * Runs the web build's history against a test cloud that a desktop installation has filled first.
 * Each test starts with startFilledCloud, opens a browser on the same cloud, and then compares the
 * chat store with the cloud's tables. Server-side changes are made by editing those tables
 * directly, and failures by arming a single refusal for the next matching request. The tests cover
 * loading and paging, removal of deleted rows, dropped late responses, edits that are undone, and
 * lists that reach beyond the loaded page.
 */
import { beforeEach, expect, test, vi } from 'vitest';
// biome-ignore lint/style/noRestrictedImports: the cloud of these tests
import { fail } from '../../local-cloud/startCloud';
import type { Conversation } from '../foundation/records/conversation';
import { EMAIL, install, openInBrowser, startTestCloud } from './installation.testing';

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

/** Starts a cloud with conversations that a desktop app has created, the newest one last. */
async function startFilledCloud(titles: readonly string[]) {
  // The ids are returned in the order of the titles, so ids[0] is the oldest conversation. Neither
  // message call takes a conversation id, so both must directly follow the createConversation they
  // belong to.
  const cloud = await startTestCloud();
  const desk = await install(cloud);
  const { chat, sync } = await desk.open();
  const ids = titles.map((title) => {
    const id = chat.getState().createConversation();
    chat.getState().addUserMessageOnly(title);
    chat.getState().addAssistantMessage('Yes', 'gpt');
    return id;
  });
  await chat.getState().createProject({ name: 'Garden' });
  // The browser has no data of its own, so everything must be in the cloud before a test opens it.
  await sync();
  return { cloud, desk, ids };
}

type Chat = Awaited<ReturnType<typeof openInBrowser>>['chat'];

const titlesOf = (chat: Chat) => chat.getState().conversations.map(({ title }) => title);

/**
 * Waits for the transcript's entry in the store, not for a request. When the messages are already
 * held, the wait ends at once and the held texts are returned.
 */
async function textsOf(chat: Chat, id = '') {
  chat.getState().selectConversation(id);
  await vi.waitFor(() => expect(chat.getState().messagesMap[id]).toBeDefined());
  return chat.getState().messagesMap[id]?.map(({ content }) => content);
}

test('the web build shows the data in the cloud and its later changes', async () => {
  const { cloud, desk, ids } = await startFilledCloud(['Cheese?', 'Bread?']);
  const { chat, forceSync } = await openInBrowser(cloud);
  expect(titlesOf(chat).sort()).toEqual(['Bread?', 'Cheese?']);
  expect(chat.getState().projects).toMatchObject([{ name: 'Garden' }]);
  expect(chat.getState().webHistoryStatus).toBe('ready');
  // The spy lets requests through and only counts them. It starts after the first load, so it sees
  // what the selections cause: ids[0] is selected twice, but its messages are requested once
  // because the store still has them.
  const fetching = vi.spyOn(globalThis, 'fetch');
  expect(await textsOf(chat, ids[0])).toEqual(['Cheese?', 'Yes']);
  await textsOf(chat, ids[1]);
  expect(await textsOf(chat, ids[0])).toEqual(['Cheese?', 'Yes']);
  expect(fetching.mock.calls.filter(([url]) => String(url).includes(`${ids[0]}/messages`))).toHaveLength(1);

  // Plays the part of another device: one reply is changed, and a question, a conversation and a
  // project are deleted. Each of the four rows also gets a log entry, which is how the next sync
  // can learn of it.
  const { messages, conversations, projects, log } = cloud.account(EMAIL);
  const [question, answer] = [...messages.values()].filter((it) => it.conversation_id === ids[0]);
  messages.set(answer?.id ?? '', { ...answer, id: answer?.id ?? '', content: 'Gouda' });
  messages.delete(question?.id ?? '');
  conversations.delete(ids[1] ?? '');
  const [project] = [...projects.keys()];
  projects.delete(project ?? '');
  log.push({ table: 'messages', id: answer?.id ?? '' }, { table: 'messages', id: question?.id ?? '' });
  log.push({ table: 'conversations', id: ids[1] ?? '' }, { table: 'projects', id: project ?? '' });
  await forceSync();
  expect(titlesOf(chat)).toEqual(['Cheese?']);
  expect(chat.getState().projects).toEqual([]);
  // The transcript is already in the store, so this shows that the sync updated it in place: the
  // new reply text is there and the deleted question is gone.
  expect(await textsOf(chat, ids[0])).toEqual(['Gouda']);
  expect(desk.repositories.syncLog.getUnsynced(1)).toEqual([]);
});

test('the list is loaded in pages, and a page that failed is requested again', async () => {
  const { cloud } = await startFilledCloud(Array.from({ length: 105 }, (_, n) => `Question ${n}`));
  const { chat, history } = await openInBrowser(cloud);
  // The first page holds 100 of the 105 conversations, which leaves five for the second.
  expect(titlesOf(chat)).toHaveLength(100);
  cloud.once('GET /v1/conversations', fail(500, 'BUSY'));
  // Here `hasMore: false` doesn't mean the end of the list; `ok` tells the two cases apart. The
  // cursor only moves after a successful page, so the next call asks for the same five again.
  expect(await history.loadMoreWebConversations()).toEqual({ items: [], hasMore: false, ok: false });
  // Two calls at the same time share one running request, so both resolve to the same five
  // conversations instead of skipping a page.
  const [page, same] = await Promise.all([history.loadMoreWebConversations(), history.loadMoreWebConversations()]);
  expect(page).toMatchObject({ hasMore: false, ok: true });
  expect(page.items).toHaveLength(5);
  expect(same).toEqual(page);
  // The titles are all different, so 105 distinct ones prove that no conversation was left out
  // between the pages.
  expect(new Set(titlesOf(chat)).size).toBe(105);
  expect(await history.loadMoreWebConversations()).toEqual({ items: [], hasMore: false, ok: true });
});

test('a new baseline removes deleted conversations, but keeps those that the cloud never had', async () => {
  const { cloud, ids } = await startFilledCloud(Array.from({ length: 105 }, (_, n) => `Question ${n}`));
  const { chat, forceSync, history } = await openInBrowser(cloud);
  // Loads the last five too, so that the oldest conversation is known as listed by the cloud.
  // Otherwise it would be kept for the same reason as `own`, and its age would not be tested.
  await history.loadMoreWebConversations();
  const own = chat.getState().createConversation();
  const [oldest = '', archived = '', newest = ''] = [ids[0], ids[103], ids[104]];
  chat.getState().archiveConversation(archived);
  // The conversations are created in quick succession, and equal times are compared by id. A date
  // far in the past puts this one clearly beyond the end of the first page.
  const backdate = (it: Conversation) => (it.id === oldest ? { ...it, updatedAt: '2020-01-01T00:00:00.000Z' } : it);
  chat.setState(({ conversations }) => ({ conversations: conversations.map(backdate) }));
  // These rows vanish without a log entry, so only a comparison with a newly loaded page can
  // reveal it. 102 conversations remain, so that page is full and has a last entry that limits its
  // reach.
  for (const id of [oldest, archived, newest]) cloud.account(EMAIL).conversations.delete(id);
  cloud.resyncOnce();
  await forceSync();
  const left = chat.getState().conversations.map(({ id }) => id);
  // The first page does not reach back to the oldest one, and never lists archived ones.
  expect([own, oldest, archived, newest].filter((id) => left.includes(id))).toEqual([own, oldest, archived]);
});

test('data that failed to load is requested by the next cycle, and late responses are dropped', async () => {
  // The failed load is reported with console.error, which beforeEach doesn't silence.
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { cloud, ids } = await startFilledCloud(['Cheese?']);
  cloud.once('GET /v1/conversations', fail(500, 'BUSY'));
  const { chat, forceSync, history, stop } = await openInBrowser(cloud);
  expect(error).toHaveBeenCalledWith('[rest-hydrate] Web conversation hydration failed:', expect.any(Error));
  // The status is 'ready' even after a failure, so the window doesn't stay in its loading state.
  expect([titlesOf(chat), chat.getState().webHistoryStatus]).toEqual([[], 'ready']);
  await forceSync();
  expect(titlesOf(chat)).toEqual(['Cheese?']);

  cloud.once(`GET /v1/conversations/${ids[0]}/messages`, fail(500, 'BUSY'));
  chat.getState().selectConversation(ids[0] ?? '');
  await vi.waitFor(() => expect(chat.getState().unreadableConversations).toEqual({ [ids[0] ?? '']: true }));

  // Empties the store, so that anything a late response adds would be visible.
  chat.setState({ conversations: [], projects: [] });
  // Without arguments, both calls use a check that always passes, so they depend on the comparison
  // with the current history to drop a late response. `stop` follows without an await, before
  // either response can be handled.
  const late = Promise.all([history.hydrateWebConversations(), history.hydrateWebProjects()]);
  stop();
  expect(await late).toEqual([false, false]);
  expect([titlesOf(chat), chat.getState().projects, chat.getState().webHistoryStatus]).toEqual([[], [], 'ready']);
});

test('a change to a conversation is sent at once, and undone if the cloud refuses it', async () => {
  const { cloud, ids } = await startFilledCloud(['Cheese?', 'Bread?']);
  const { chat } = await openInBrowser(cloud);
  const [id = '', other = ''] = ids;
  const { conversations } = cloud.account(EMAIL);
  const { renameConversation, togglePin, toggleStar, archiveConversation, deleteConversation } = chat.getState();
  const shown = (of = id) => chat.getState().conversations.find((it) => it.id === of);

  // The star is set and removed again, so the cloud ends with `starred: false` only if the
  // requests arrive in order. Archiving comes last: once it is in the cloud, the pin is too and
  // needs no wait of its own.
  renameConversation(id, 'Gouda');
  togglePin(id);
  toggleStar(id);
  toggleStar(id);
  archiveConversation(id);
  await vi.waitFor(() =>
    expect(conversations.get(id)).toMatchObject({ title: 'Gouda', starred: false, archived: true }),
  );
  expect(conversations.get(id)?.pinned_at).toEqual(expect.any(String));

  // Only the first request, the one for the star, is refused. The rename sends just its own field,
  // so it neither carries the star to the cloud nor is lost when the star is undone.
  cloud.once(`PATCH /v1/conversations/${id}`, fail(500, 'BUSY'));
  toggleStar(id);
  renameConversation(id, 'Brie');
  await vi.waitFor(() => expect(conversations.get(id)).toMatchObject({ title: 'Brie', starred: false }));
  expect(shown()).toMatchObject({ title: 'Brie', starred: false });

  cloud.once(`DELETE /v1/conversations/${other}`, fail(500, 'BUSY'));
  deleteConversation(other);
  // The refused deletion puts the conversation back into the list. The second attempt succeeds,
  // and the cloud keeps the row with a deletion time.
  await vi.waitFor(() => expect(shown(other)).toBeDefined());
  deleteConversation(other);
  await vi.waitFor(() => expect(conversations.get(other)?.deleted_at).toEqual(expect.any(String)));
  expect(shown(other)).toBeUndefined();

  const { createProject, moveToProject } = chat.getState();
  cloud.once('POST /v1/projects', fail(500, 'BUSY'));
  // A refused project makes createProject reject and must not stay in the list, unlike a
  // conversation edit, which is shown first and undone later.
  await expect(createProject({ name: 'Kitchen' })).rejects.toThrow();
  expect(chat.getState().projects).toMatchObject([{ name: 'Garden' }]);
  const project = await createProject({ name: 'Kitchen' });
  moveToProject(id, project);
  await vi.waitFor(() => expect(conversations.get(id)?.project_id).toBe(project));
  expect(cloud.account(EMAIL).projects.get(project)).toMatchObject({ name: 'Kitchen' });
});

test('favorites and search results include conversations that were not loaded yet', async () => {
  const { cloud, ids } = await startFilledCloud(Array.from({ length: 105 }, (_, n) => `Question ${n}`));
  const { conversations } = cloud.account(EMAIL);
  // Stars the 25 oldest directly in the cloud. The first page leaves out five of the 105, so some
  // of these are not in the store yet.
  for (const id of ids.slice(0, 25)) conversations.set(id, { ...conversations.get(id), id, starred: true });
  const { chat, history } = await openInBrowser(cloud);
  const first = await history.listWebConversations({ filter: 'starred' });
  const rest = await history.listWebConversations({ filter: 'starred', cursor: first?.cursor });
  // A page of favorites has 20 entries, so 25 make one full page and one of five, whose null
  // cursor marks the end.
  expect([first?.ids.length, rest?.ids.length, rest?.cursor]).toEqual([20, 5, null]);
  expect(new Set([...(first?.ids ?? []), ...(rest?.ids ?? [])])).toEqual(new Set(ids.slice(0, 25)));
  expect(chat.getState().conversations.filter(({ starred }) => starred)).toHaveLength(25);
  // Ignoring case, six titles contain this text: 10 and 100 to 104. That is less than a page, so
  // no cursor follows.
  expect(await history.listWebConversations({ q: 'question 10' })).toMatchObject({
    ids: expect.any(Array),
    cursor: null,
  });
  cloud.once('GET /v1/conversations', fail(500, 'BUSY'));
  // Null means that the request failed, which differs from an empty result.
  expect(await history.listWebConversations({})).toBeNull();
});

import { useChatStore } from '../chat/chatStore';
import { projectFromRow } from '../chat/projectRows';
import {
  type ConversationListParams,
  conversationsApi,
  type ServerConversationRow,
} from '../foundation/api/conversationsApi';
import { HYDRATE_PAGE_SIZE, listAllPages } from '../foundation/api/listAllPages';
import { messagesApi, type ServerMessageRow } from '../foundation/api/messagesApi';
import { projectsApi } from '../foundation/api/projectsApi';
import type { Conversation } from '../foundation/records/conversation';
import type { Message } from '../foundation/records/message';
import { mergeMessages } from '../mirror/loadMessagesForConversation';
import { serverRowToConversation } from './rows/serverRowToConversation';
import { serverRowToLocalMessage } from './rows/serverRowToLocalMessage';
import { showLatestMessages } from './showLatestMessages';
import { during, isCurrent, RunEndedError, type SyncRun } from './syncRun';

// The web build has no local database. The window's data is loaded from the cloud, and lost when the page closes.

/** For favorites and search results. */
const LIST_PAGE_SIZE = 20;

interface ConversationPage {
  items: Conversation[];
  /** Whether another page follows. */
  hasMore: boolean;
}

/** How far the list of conversations was read. To read it from the start, create a new one. */
interface ConversationList {
  cursor: string | null;
  hasMore: boolean;
  runningPage: Promise<ConversationPage> | null;
}

interface WebHistory {
  list: ConversationList;
  /** All conversations that the cloud has ever listed. Only these can have been deleted there. */
  listedIds: Set<string>;
  hydration: Promise<boolean> | null;
  transcripts: Map<string, Promise<void>>;
}

/** Whether the account for which the work was started is still the current one. */
type IsCurrent = () => boolean;

const always: IsCurrent = () => true;

/** Replaced on reset. Responses for an earlier history are dropped. */
let history = createHistory();

export function resetWebHistoryHydration(): void {
  history = createHistory();
  const { webHistoryStatus, setWebHistoryStatus } = useChatStore.getState();
  if (webHistoryStatus !== 'ready') setWebHistoryStatus('ready');
}

/**
 * Loads the account's projects and latest conversations. `head` is the version of the cloud's log before that, where
 * the pull continues. `force` loads them again, and removes those that were deleted in the meantime.
 */
export async function ensureWebHistoryBaseline(run: SyncRun, head: number, force = false): Promise<void> {
  const isStillCurrent = () => isCurrent(run);
  const { listedIds } = history;
  if (force) resetWebHistoryHydration();
  const areShown = await during(
    run,
    Promise.all([ensureWebHistoryHydrated(listedIds, isStillCurrent), hydrateWebProjects(isStillCurrent)]),
  );
  if (areShown.includes(false)) throw new Error('[rest-hydrate] Web history baseline failed.');
  run.cursor = head;
  run.hasHistory = true;
}

/** Single flight: loads the first page of conversations once. Resolves to whether that succeeded. */
export function ensureWebHistoryHydrated(
  knownIds?: ReadonlySet<string>,
  isStillCurrent: IsCurrent = always,
): Promise<boolean> {
  const current = history;
  if (!isStillCurrent()) return Promise.resolve(false);
  current.hydration ??= hydrateWebConversations(knownIds, isStillCurrent).then((isHydrated) => {
    if (!isHydrated) current.hydration = null;
    return isHydrated;
  });
  return current.hydration;
}

/** Loads the conversations from the first page. Removes those of `knownIds` that are no longer listed. */
export async function hydrateWebConversations(
  knownIds: ReadonlySet<string> = new Set(),
  isStillCurrent: IsCurrent = always,
): Promise<boolean> {
  const list = createList();
  history.list = list;
  const { setWebHistoryStatus } = useChatStore.getState();
  setWebHistoryStatus('loading');
  try {
    removeMissing(knownIds, await nextPage(isStillCurrent));
    return true;
  } catch (error) {
    if (!(error instanceof RunEndedError)) console.error('[rest-hydrate] Web conversation hydration failed:', error);
    return false;
  } finally {
    if (list === history.list) setWebHistoryStatus('ready');
  }
}

/**
 * Cursor pagination: loads the next page of conversations. After a failure the next call requests the same page again.
 */
export async function loadMoreWebConversations(
  isStillCurrent: IsCurrent = always,
): Promise<ConversationPage & { ok: boolean }> {
  try {
    return { ...(await nextPage(isStillCurrent)), ok: true };
  } catch {
    // Reported with `ok: false`.
    return { items: [], hasMore: false, ok: false };
  }
}

interface FoundConversations {
  ids: string[];
  /** Where the next page begins; null after the last one. */
  cursor: string | null;
}

/** Returns one page of the favorites or of search results. Null if the request failed. */
export async function listWebConversations(
  list: Pick<ConversationListParams, 'cursor' | 'filter' | 'q'>,
): Promise<FoundConversations | null> {
  const current = history;
  const reply = await conversationsApi.list({ ...list, limit: LIST_PAGE_SIZE });
  if (!reply.success || current !== history) return null;
  const { items, has_more, next_cursor } = reply.data;
  return { ids: showConversations(items).map(({ id }) => id), cursor: has_more ? next_cursor : null };
}

/** Loads a conversation whose id comes from a link. Resolves to whether the cloud has it. */
export async function showWebConversation(id: string): Promise<boolean> {
  const current = history;
  const reply = await conversationsApi.get(id);
  if (!reply.success || reply.data.deleted_at || current !== history) return false;
  showConversations([reply.data]);
  return true;
}

/** Loads all projects into the chat store. Resolves to whether that succeeded. */
export async function hydrateWebProjects(isStillCurrent: IsCurrent = always): Promise<boolean> {
  const current = history;
  const reply = await projectsApi.list();
  if (!reply.success || current !== history || !isStillCurrent()) return false;
  for (const row of reply.data.projects) useChatStore.getState().upsertRemoteProject(projectFromRow(row));
  return true;
}

/** Loads a conversation's messages, unless the chat store has them. Rejects if any of them can't be loaded. */
export function loadWebMessagesForConversation(conversationId: string): Promise<void> {
  const { transcripts } = history;
  const running = transcripts.get(conversationId);
  if (running) return running;
  if (useChatStore.getState().messagesMap[conversationId]) return Promise.resolve();
  void showLatestMessages(conversationId);
  const transcript = readTranscript(conversationId).finally(() => transcripts.delete(conversationId));
  transcripts.set(conversationId, transcript);
  return transcript;
}

export function cloudConversationToStore(row: ServerConversationRow): Conversation {
  return serverRowToConversation(row.id, { ...row });
}

async function nextPage(isStillCurrent: IsCurrent): Promise<ConversationPage> {
  const { list } = history;
  if (!isStillCurrent()) throw new RunEndedError();
  if (!list.runningPage && !list.hasMore) return { items: [], hasMore: false };
  list.runningPage ??= readPage(list, isStillCurrent).finally(() => {
    list.runningPage = null;
  });
  return list.runningPage;
}

async function readPage(list: ConversationList, isStillCurrent: IsCurrent): Promise<ConversationPage> {
  const reply = await conversationsApi.list({ limit: HYDRATE_PAGE_SIZE, cursor: list.cursor });
  if (list !== history.list || !isStillCurrent()) throw new RunEndedError();
  if (!reply.success) throw new Error('[rest-hydrate] The conversations could not be read.', { cause: reply.error });
  const { items: rows, has_more, next_cursor } = reply.data;
  const items = showConversations(rows);
  list.cursor = next_cursor;
  list.hasMore = has_more && Boolean(next_cursor);
  return { items, hasMore: list.hasMore };
}

function showConversations(rows: readonly ServerConversationRow[]): Conversation[] {
  const conversations = rows.map(cloudConversationToStore);
  for (const conversation of conversations) {
    history.listedIds.add(conversation.id);
    useChatStore.getState().upsertRemoteConversation(conversation);
  }
  return conversations;
}

/**
 * Removes known conversations that the page doesn't list. It covers only those newer than its last entry, because the
 * list is sorted by time, and never lists archived ones.
 */
function removeMissing(knownIds: ReadonlySet<string>, { items, hasMore }: ConversationPage): void {
  const listedIds = new Set(items.map(({ id }) => id));
  const last = hasMore ? items.at(-1) : undefined;
  const isInReach = ({ id, updatedAt }: Conversation) => {
    if (!last) return true;
    const distanceMs = timeOf(updatedAt) - timeOf(last.updatedAt);
    return distanceMs > 0 || (distanceMs === 0 && id > last.id);
  };
  const { conversations, applyRemoteConversationDelete } = useChatStore.getState();
  const missing = conversations.filter(
    (it) => knownIds.has(it.id) && !it.archived && !listedIds.has(it.id) && isInReach(it),
  );
  for (const { id } of missing) applyRemoteConversationDelete(id);
}

async function readTranscript(conversationId: string): Promise<void> {
  const current = history;
  const messages = new Map<string, Message>();
  const pages = listAllPages<ServerMessageRow>(`transcript ${conversationId}`, (page) =>
    messagesApi.list(conversationId, { ...page, direction: 'asc' }),
  );
  for await (const rows of pages) {
    if (current !== history) return;
    for (const row of rows) {
      const message = serverRowToLocalMessage({ ...row });
      if (message && !messages.has(message.id)) messages.set(message.id, message);
    }
  }
  useChatStore.setState(({ messagesMap }) => {
    const held = messagesMap[conversationId] ?? [];
    return { messagesMap: { ...messagesMap, [conversationId]: mergeMessages([...messages.values()], held) } };
  });
}

function createHistory(): WebHistory {
  return { list: createList(), listedIds: new Set(), hydration: null, transcripts: new Map() };
}

function createList(): ConversationList {
  return { cursor: null, hasMore: true, runningPage: null };
}

function timeOf(time: string): number {
  return Date.parse(time) || 0;
}

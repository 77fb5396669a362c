import { useChatStore } from '../../chat/chatStore';
import { memoriesApi } from '../../chat/memories/memoriesApi';
import { useMemoryStore } from '../../chat/memoryStore';
import { conversationsApi } from '../../foundation/api/conversationsApi';
import { messagesApi } from '../../foundation/api/messagesApi';
import { projectsApi } from '../../foundation/api/projectsApi';
import type { ServerPage } from '../../foundation/api/withQuery';
import type { ApiEnvelope } from '../../foundation/apiClient';
import { nowIso } from '../../foundation/ids';
import { isDesktopApp } from '../../foundation/runtime';
import { useUserStore } from '../../foundation/userStore';
import { conversationToServerRow } from '../../mirror/rows/conversationToServerRow';
import { messageToServerRow } from '../../mirror/rows/messageToServerRow';
import { dbService } from '../../persistence/dbService';
import { downloadFile } from '../../render/message/downloadFile';

const EXPORT_VERSION = 1;
const EXPORT_PAGE_SIZE = 100;
/** For each list. */
const EXPORT_MAX_PAGES = 200;

interface ExportedData {
  conversations: object[];
  projects: unknown;
  memories: unknown;
}

type OnProgress = (done: number, total: number) => void;

/** Offers everything that belongs to the account as one file. Fails when any of it can't be had. */
export async function buildDataExport(onProgress: OnProgress): Promise<void> {
  const { currentUser, isGuest } = useUserStore.getState();
  const data = isGuest ? collectLocalExportData() : await collectCloudExportData(onProgress);
  const account = currentUser && { id: currentUser.id, name: currentUser.name, email: currentUser.email };
  const exportedAt = nowIso();
  const content = { export_version: EXPORT_VERSION, exported_at: exportedAt, account, ...data };
  downloadFile(
    JSON.stringify(content, null, 2),
    `quorvanel-export-${exportedAt.slice(0, 10)}.json`,
    'application/json',
  );
}

function collectLocalExportData(): ExportedData {
  const { conversations, messagesMap, projects } = useChatStore.getState();
  return {
    conversations: conversations.map((conversation) => ({
      ...conversation,
      messages: (messagesMap[conversation.id] ?? []).map(stripConnectorReferences),
    })),
    projects,
    memories: useMemoryStore.getState().memories,
  };
}

async function collectCloudExportData(onProgress: OnProgress): Promise<ExportedData> {
  const listed = await listAll((cursor) => conversationsApi.list({ limit: EXPORT_PAGE_SIZE, cursor }));
  const local = localConversations(new Set(listed.map(({ id }) => id)));
  const total = listed.length + local.length;
  const conversations: object[] = [];
  for (const conversation of listed) {
    const list = (cursor?: string) =>
      messagesApi.list(conversation.id, { limit: EXPORT_PAGE_SIZE, cursor, direction: 'asc' });
    const messages = conversation.id ? await listAll(list) : [];
    conversations.push({ ...conversation, messages: messages.map(stripConnectorReferences) });
    onProgress(conversations.length, total);
  }
  for (const conversation of local) {
    const { id: userId = '' } = useUserStore.getState().currentUser ?? {};
    const messages = await dbService.messages.listByConversation(conversation.id);
    conversations.push({
      ...conversationToServerRow(conversation, userId),
      messages: messages.map((message) =>
        stripConnectorReferences(messageToServerRow(message, userId, message.createdAt)),
      ),
    });
    onProgress(conversations.length, total);
  }
  const [projects, memories] = await Promise.all([projectsApi.list(), memoriesApi.list()]);
  return { conversations, projects: dataOf(projects).projects, memories: dataOf(memories).memories };
}

/** What only this machine has: chats with own keys while the sync is off, and whatever has not been pushed yet. */
function localConversations(known: ReadonlySet<string>) {
  if (!isDesktopApp()) return [];
  return useChatStore.getState().conversations.filter(({ id, ephemeral }) => !ephemeral && !known.has(id));
}

async function listAll<Row>(list: (cursor?: string) => Promise<ApiEnvelope<ServerPage<Row>>>): Promise<Row[]> {
  const rows: Row[] = [];
  let cursor: string | undefined;
  for (let page = 0; page < EXPORT_MAX_PAGES; page += 1) {
    const { items, has_more: hasMore, next_cursor: next } = dataOf(await list(cursor));
    rows.push(...items);
    if (!hasMore || !next) break;
    cursor = next;
  }
  return rows;
}

function dataOf<Data>(reply: ApiEnvelope<Data>): Data {
  if (!reply.success) throw new Error(reply.error.message || reply.error.code);
  return reply.data;
}

/** Which apps somebody has connected is nobody else's business. */
export function stripConnectorReferences<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(stripConnectorReferences) as Value;
  if (typeof value !== 'object' || value === null) return value;
  const kept = Object.entries(value).filter(([key]) => !/^connector(?:References|_references)$/.test(key));
  return Object.fromEntries(kept.map(([key, item]) => [key, stripConnectorReferences(item)])) as Value;
}

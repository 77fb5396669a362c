import type { Account, Row } from './accounts';
import { attachmentsOf } from './files';
import { textOf } from './http';

const TABLES = {
  projects: 'chat.projects',
  conversations: 'chat.conversations',
  messages: 'chat.messages',
  settings: 'app_settings',
  memories: 'memories',
} as const;

type Table = keyof typeof TABLES;

// Parents first: a client that meets a message before its conversation would fetch the conversation by itself.
const LOG_ORDER = ['projects', 'conversations', 'messages', 'settings', 'memories'] as const;

/** What clients may change. */
export const MERGED_FIELDS = ['title', 'system_prompt', 'project_id', 'pinned_at', 'starred', 'archived', 'deleted_at'];

/** Conversations that a request creates: any later local change of a field is newer than this. */
export const OLDEST_VERSION = '1970-01-01T00:00:00.000Z';

const ANSWER_FILES_MAX_BYTES = 64 * 1024 * 1024;

export interface PushedChange {
  table?: unknown;
  operation?: unknown;
  data?: unknown;
}

export function push(account: Account, changes: PushedChange[]) {
  const touched = new Map<string, { table: Table; id: string }>();
  const errors: { index: number; message: string }[] = [];
  const touch = (table: Table, id: string) => touched.set(`${table}:${id}`, { table, id });

  changes.forEach((change, index) => {
    const table = LOG_ORDER.find((name) => TABLES[name] === change.table);
    const row = change.data as Row | undefined;
    const id = table === 'settings' ? textOf(row?.key) : textOf(row?.id);
    if (!table || !row || !id) {
      errors.push({ index, message: 'This row cannot be stored' });
      return;
    }
    apply(account, table, { ...row, id }, change.operation);
    touch(table, id);
    const conversationId = textOf(row.conversation_id) || textOf(account.messages.get(id)?.conversation_id);
    if (table === 'messages' && account.conversations.has(conversationId)) touch('conversations', conversationId);
  });

  for (const table of LOG_ORDER) {
    for (const entry of touched.values()) if (entry.table === table) account.log.push({ table, id: entry.id });
  }
  return { applied: changes.length - errors.length, errors };
}

export function logChange(account: Account, table: Table, id: string) {
  account.log.push({ table, id });
}

/**
 * A change that the server makes by itself. It counts as newer than all that clients have pushed before, also when their
 * clocks are ahead: with a lower version no client would take it over.
 */
export function changeConversation(account: Account, stored: Row, changes: Record<string, unknown>) {
  const versions = { ...(stored.field_versions as Record<string, string>) };
  for (const field of Object.keys(changes)) versions[field] = timeAfter(versions[field]);
  const updatedAt = timeAfter(textOf(stored.updated_at));
  account.conversations.set(stored.id, { ...stored, ...changes, field_versions: versions, updated_at: updatedAt });
  logChange(account, 'conversations', stored.id);
}

/** Now, or right after a time that is still to come. */
function timeAfter(time: string | undefined): string {
  const latest = Date.parse(time ?? '') || 0;
  return new Date(Math.max(Date.now(), latest + 1)).toISOString();
}

function apply(account: Account, table: Table, row: Row, operation: unknown) {
  // Whatever the client claims, a row belongs to the account of its token.
  const owned: Row = { ...row, user_id: account.id };
  switch (table) {
    case 'conversations': {
      const known = account.conversations.get(row.id);
      const merged = mergeConversation(known, owned);
      account.conversations.set(row.id, merged);
      if (merged.title !== known?.title) account.untitled.delete(row.id);
      return;
    }
    case 'messages':
      if (operation === 'DELETE') {
        const known = account.messages.get(row.id);
        account.messages.set(row.id, { ...known, id: row.id, deleted_at: new Date().toISOString() });
        return;
      }
      // A message that the server stored by itself gives up its place in the order of arrival.
      if (account.unclaimedMessages.delete(row.id)) account.messages.delete(row.id);
      account.messages.set(row.id, owned);
      return;
    case 'settings': {
      const known = account.settings.get(row.id);
      if (!known || textOf(known.updated_at) <= textOf(row.updated_at)) account.settings.set(row.id, owned);
      return;
    }
    case 'projects':
      account.projects.set(row.id, owned);
      return;
    case 'memories':
      account.memories.set(row.id, owned);
      return;
    default:
      table satisfies never;
  }
}

/** A field changes only when its pushed version is newer than the stored one. */
function mergeConversation(stored: Row | undefined, pushed: Row): Row {
  if (!stored) return pushed;
  const versions = { ...(stored.field_versions as Record<string, string>) };
  const newer = (pushed.field_versions ?? {}) as Record<string, string>;
  const merged: Row = { ...stored };
  for (const field of MERGED_FIELDS) {
    const version = newer[field];
    if (version === undefined || version <= (versions[field] ?? '')) continue;
    merged[field] = pushed[field];
    versions[field] = version;
  }
  merged.field_versions = versions;
  if (textOf(pushed.updated_at) > textOf(stored.updated_at)) merged.updated_at = pushed.updated_at;
  return merged;
}

export function pull(account: Account, since: number, limit: number) {
  const entries = cutToFiles(account, account.log.slice(since, since + limit));
  const head = account.log.length;
  const items = entries.map(({ table, id }, position) => {
    const data = currentRow(account, table as Table, id);
    return {
      table_name: TABLES[table as Table],
      row_id: id,
      operation: data ? 'UPDATE' : 'DELETE',
      version: since + position + 1,
      data,
    };
  });
  return { items, has_more: since + entries.length < head, resync_required: false };
}

/** Messages carry their files, and some dozen photos are more than one answer can hold. */
export function cutToFiles<Row extends { id: string }>(account: Account, rows: Row[]): Row[] {
  let sizeBytes = 0;
  const end = rows.findIndex(({ id }) => {
    for (const fileId of account.attachments.get(id) ?? []) sizeBytes += account.files.get(fileId)?.sizeBytes ?? 0;
    return sizeBytes > ANSWER_FILES_MAX_BYTES;
  });
  return end < 0 ? rows : rows.slice(0, Math.max(end, 1));
}

function currentRow(account: Account, table: Table, id: string): Row | null {
  switch (table) {
    case 'conversations':
      return conversationRow(account, id);
    case 'messages': {
      const message = account.messages.get(id);
      return message && !message.deleted_at ? messageRow(account, message) : null;
    }
    default:
      return account[table].get(id) ?? null;
  }
}

export function messageRow(account: Account, message: Row): Row {
  return { ...message, attachments: attachmentsOf(account, message.id) };
}

/** By time, then by arrival: the two messages of one turn can share their time. */
const OF_CONVERSATION = 'conversation_id = ? AND deleted_at IS NULL ORDER BY created_at, position';

export function messagesOf(account: Account, conversationId: string): Row[] {
  return account.messages.find(OF_CONVERSATION, conversationId);
}

export function messageIdsOf(account: Account, conversationId: string): { id: string }[] {
  return account.messages.select('id', OF_CONVERSATION, conversationId);
}

interface ConversationSummary {
  id: string;
  title: string | null;
  starred: number | null;
  deleted_at: string | null;
}

/** The newest change of a conversation or of its messages first. */
export function latestConversations(account: Account): ConversationSummary[] {
  const lastMessageAt = `SELECT created_at FROM messages
    WHERE owner = conversations.owner AND conversation_id = conversations.id AND deleted_at IS NULL
    ORDER BY created_at DESC LIMIT 1`;
  return account.conversations.select(
    'id, title, starred, deleted_at',
    `TRUE ORDER BY max(coalesce(updated_at, ''), coalesce((${lastMessageAt}), '')) DESC, position`,
  );
}

const SUMMARY_COLUMNS = 'created_at, role, model, usage_input_tokens, usage_output_tokens';

interface MessageSummary {
  created_at: string | null;
  role: string | null;
  model: string | null;
  usage_input_tokens: number | null;
  usage_output_tokens: number | null;
}

/** The stored row with the fields that the server owns, all computed from the conversation's messages. */
export function conversationRow(account: Account, id: string): Row | null {
  const row = account.conversations.get(id);
  if (!row) return null;
  const messages = account.messages.select<MessageSummary>(SUMMARY_COLUMNS, OF_CONVERSATION, id);
  const last = messages.at(-1);
  if (!last) {
    // Before the first message arrives, a count of 0 would overwrite what the client knows better.
    const hasHadMessages = account.messages.count('conversation_id = ?', id) > 0;
    return hasHadMessages ? { ...row, message_count: 0, last_message_at: null } : row;
  }

  const replies = messages.filter((message) => message.role === 'assistant' && textOf(message.model));
  const sum = (field: 'usage_input_tokens' | 'usage_output_tokens') =>
    messages.reduce((total, message) => total + (Number(message[field]) || 0), 0);
  const lastMessageAt = textOf(last.created_at);
  return {
    ...row,
    model: replies.at(-1)?.model ?? row.model,
    models: [...new Set(replies.map((message) => message.model))],
    message_count: messages.length,
    total_input_tokens: sum('usage_input_tokens'),
    total_output_tokens: sum('usage_output_tokens'),
    last_message_at: lastMessageAt,
    updated_at: [textOf(row.updated_at), lastMessageAt].sort().at(-1),
  };
}

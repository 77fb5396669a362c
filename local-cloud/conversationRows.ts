import type { Account, Row } from './accounts';
import { attachmentsOf } from './files';
import { textOf } from './http';

// Conversations and messages as they are sent to the clients.

const ANSWER_FILES_MAX_BYTES = 64 * 1024 * 1024;

export function messageRow(account: Account, message: Row): Row {
  return { ...message, attachments: attachmentsOf(account, message.id) };
}

/** The same order as in `compareMessages`, so that a shared link shows the messages like the app. */
const OF_CONVERSATION = `conversation_id = ? AND deleted_at IS NULL ORDER BY created_at, role IS 'assistant', id`;

export function messagesOf(account: Account, conversationId: string): Row[] {
  return account.messages.find(OF_CONVERSATION, conversationId);
}

export function messageIdsOf(account: Account, conversationId: string): { id: string }[] {
  return account.messages.select('id', OF_CONVERSATION, conversationId);
}

interface Totals {
  message_count: number;
  total_input_tokens: number;
  total_output_tokens: number;
  last_message_at: string;
}

const TOTALS = `count(*) AS message_count, coalesce(max(created_at), '') AS last_message_at,
  coalesce(sum(usage_input_tokens), 0) AS total_input_tokens,
  coalesce(sum(usage_output_tokens), 0) AS total_output_tokens`;

/**
 * Returns the stored row with the fields that the server owns, which are all computed from the conversation's messages.
 */
export function conversationRow(account: Account, id: string): Row | null {
  const row = account.conversations.get(id);
  if (!row) return null;
  const remaining = 'conversation_id = ? AND deleted_at IS NULL';
  const [totals] = account.messages.select<Totals>(TOTALS, remaining, id);
  if (!totals?.message_count) {
    // Before the first message arrives, the client knows the count better. A 0 would overwrite it.
    const hasHadMessages = account.messages.count('conversation_id = ?', id) > 0;
    return hasHadMessages ? { ...row, message_count: 0, last_message_at: null } : row;
  }

  const models = account.messages.select<{ model: string; last: string }>(
    'model, max(created_at) AS last',
    `${remaining} AND role = 'assistant' AND model <> '' GROUP BY model ORDER BY min(created_at)`,
    id,
  );
  const latest = models.reduce((newest, it) => (it.last >= newest.last ? it : newest), { model: row.model, last: '' });
  return {
    ...row,
    ...totals,
    model: latest.model,
    models: models.map(({ model }) => model),
    updated_at: [textOf(row.updated_at), totals.last_message_at].sort().at(-1),
  };
}

/** Shortens a page of messages. They include their files, and a few dozen photos are too much for one response. */
export function cutToFiles<Row extends { id: string }>(account: Account, rows: Row[]): Row[] {
  let sizeBytes = 0;
  const end = rows.findIndex(({ id }) => {
    for (const fileId of account.attachments.get(id) ?? []) sizeBytes += account.files.get(fileId)?.sizeBytes ?? 0;
    return sizeBytes > ANSWER_FILES_MAX_BYTES;
  });
  return end < 0 ? rows : rows.slice(0, Math.max(end, 1));
}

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

interface ConversationSummary {
  id: string;
  title: string | null;
  starred: number | null;
  deleted_at: string | null;
}

/** Sorted by the latest change of each conversation or its messages, newest first. */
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

/**
 * Returns the stored row with the fields that the server owns, which are all computed from the conversation's messages.
 */
export function conversationRow(account: Account, id: string): Row | null {
  const row = account.conversations.get(id);
  if (!row) return null;
  const messages = account.messages.select<MessageSummary>(SUMMARY_COLUMNS, OF_CONVERSATION, id);
  const last = messages.at(-1);
  if (!last) {
    // Before the first message arrives, the client knows the count better. A 0 would overwrite it.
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

/** Shortens a page of messages. They include their files, and a few dozen photos are too much for one response. */
export function cutToFiles<Row extends { id: string }>(account: Account, rows: Row[]): Row[] {
  let sizeBytes = 0;
  const end = rows.findIndex(({ id }) => {
    for (const fileId of account.attachments.get(id) ?? []) sizeBytes += account.files.get(fileId)?.sizeBytes ?? 0;
    return sizeBytes > ANSWER_FILES_MAX_BYTES;
  });
  return end < 0 ? rows : rows.slice(0, Math.max(end, 1));
}

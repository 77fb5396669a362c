import type { Account, Row } from './accounts';
import { attachmentsOf } from './files';
import { textOf } from './http';

// Conversations and messages as they travel.

const ANSWER_FILES_MAX_BYTES = 64 * 1024 * 1024;

export function messageRow(account: Account, message: Row): Row {
  return { ...message, attachments: attachmentsOf(account, message.id) };
}

/** The order of `compareMessages`, so that a shared link shows what the app shows. */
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

/** Messages carry their files, and some dozen photos are more than one answer can hold. */
export function cutToFiles<Row extends { id: string }>(account: Account, rows: Row[]): Row[] {
  let sizeBytes = 0;
  const end = rows.findIndex(({ id }) => {
    for (const fileId of account.attachments.get(id) ?? []) sizeBytes += account.files.get(fileId)?.sizeBytes ?? 0;
    return sizeBytes > ANSWER_FILES_MAX_BYTES;
  });
  return end < 0 ? rows : rows.slice(0, Math.max(end, 1));
}

import type { Database } from 'better-sqlite3';
import { getTableColumns } from '../../desktop-host/database/schemaInspection';

/** In the index, so that the summary of a conversation is computed without reading the messages themselves. */
const SUMMARY_COLUMNS = 'deleted_at, role, id, model, usage_input_tokens, usage_output_tokens';

const LAST_MESSAGE_AT = `(
  SELECT created_at FROM messages
  WHERE owner = conversations.owner AND conversation_id = conversations.id AND deleted_at IS NULL
  ORDER BY created_at DESC LIMIT 1
)`;

/** The statements that can change the latest message of a conversation, and the conversations that they concern. */
const CHANGES = {
  message_added: ['INSERT ON messages', 'id = NEW.conversation_id AND owner = NEW.owner'],
  message_changed: [
    `UPDATE ON messages WHEN (OLD.conversation_id, OLD.created_at, OLD.deleted_at)
      IS NOT (NEW.conversation_id, NEW.created_at, NEW.deleted_at)`,
    'id IN (OLD.conversation_id, NEW.conversation_id) AND owner = NEW.owner',
  ],
  conversation_added: ['INSERT ON conversations', 'position = NEW.position'],
};

/**
 * Adds what keeps long conversations and long lists of them fast. Earlier versions created databases without it. The
 * column `latest_at` is when a conversation or one of its messages changed last.
 */
export function indexConversations(database: Database): void {
  if (getTableColumns(database, 'conversations').has('last_message_at')) return;
  const triggers = Object.entries(CHANGES).map(
    ([name, [change, which]]) => `
      CREATE TRIGGER ${name} AFTER ${change} BEGIN
        UPDATE conversations SET last_message_at = ${LAST_MESSAGE_AT} WHERE ${which};
      END;`,
  );
  database.exec(`
    DROP INDEX IF EXISTS messages_0;
    CREATE INDEX messages_by_conversation ON messages (owner, conversation_id, created_at, ${SUMMARY_COLUMNS});
    ALTER TABLE conversations ADD COLUMN last_message_at TEXT;
    UPDATE conversations SET last_message_at = ${LAST_MESSAGE_AT};
    ALTER TABLE conversations ADD COLUMN latest_at AS (max(coalesce(updated_at, ''), coalesce(last_message_at, '')));
    CREATE INDEX conversations_by_change ON conversations (owner, latest_at, position);
    ${triggers.join('')}`);
}

-- The order of the conversation list.
CREATE INDEX IF NOT EXISTS idx_conversations_list ON conversations (deleted_at, pinned, updated_at);

-- The order of a transcript.
CREATE INDEX IF NOT EXISTS idx_messages_transcript ON messages (conversation_id, deleted_at, created_at);

-- A branched conversation copies messages with their attachments, so an attachment's id is not unique.
CREATE TABLE IF NOT EXISTS attachments (
  id TEXT NOT NULL,
  message_id TEXT NOT NULL REFERENCES messages (id) ON DELETE CASCADE,
  file_name TEXT NOT NULL,
  mime_type TEXT NOT NULL,
  size_bytes INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  url TEXT NOT NULL,
  thumbnail_base64 TEXT
);

CREATE INDEX IF NOT EXISTS idx_attachments_message ON attachments (message_id, created_at);

-- Runs only where conversations have no storage scope yet.
ALTER TABLE conversations ADD COLUMN storage_scope TEXT NOT NULL DEFAULT 'cloud';

CREATE INDEX idx_conversations_storage_scope ON conversations (storage_scope);

CREATE TABLE work_runs (
  id TEXT PRIMARY KEY NOT NULL,
  conversation_id TEXT NOT NULL,
  status TEXT NOT NULL,
  snapshot_json TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE INDEX idx_work_runs_conversation ON work_runs (conversation_id, created_at);
CREATE INDEX idx_work_runs_active ON work_runs (status);

-- The tables that a new database starts with. Don't change this file: add a migration instead. The migrations also run
-- on new files.
--
-- After the recovery of an old file, this also runs on tables that exist, so every statement must skip them.

CREATE TABLE IF NOT EXISTS schema_migrations (
  version INTEGER PRIMARY KEY,
  name TEXT NOT NULL,
  applied_at TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ', 'now'))
);

-- Skips the migration that adds the agent columns. They are retired, so a new file never gets them.
INSERT OR IGNORE INTO schema_migrations (version, name) VALUES (2, '002_add_conversation_agent_fields');

CREATE TABLE IF NOT EXISTS conversations (
  id TEXT PRIMARY KEY NOT NULL,
  title TEXT NOT NULL DEFAULT '',
  kind TEXT NOT NULL DEFAULT 'chat',
  project_id TEXT,
  pinned INTEGER NOT NULL DEFAULT 0,
  starred INTEGER NOT NULL DEFAULT 0,
  archived INTEGER NOT NULL DEFAULT 0,
  default_model_id TEXT DEFAULT '',
  system_prompt TEXT,
  field_versions TEXT NOT NULL DEFAULT '{}',
  message_count INTEGER NOT NULL DEFAULT 0,
  total_input_tokens INTEGER NOT NULL DEFAULT 0,
  total_output_tokens INTEGER NOT NULL DEFAULT 0,
  models TEXT NOT NULL DEFAULT '[]',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT
);

-- The full-text index refers to the rowid: do not VACUUM this file without rebuilding the index.
-- No foreign key to conversations: the cloud may deliver a message before its conversation.
-- The long columns come last, so that SQLite finds the short ones without reading through them.
CREATE TABLE IF NOT EXISTS messages (
  id TEXT PRIMARY KEY NOT NULL,
  conversation_id TEXT NOT NULL,
  role TEXT NOT NULL,
  model_id TEXT,
  status TEXT NOT NULL DEFAULT 'complete',
  parent_id TEXT,
  created_at TEXT NOT NULL,
  deleted_at TEXT,
  content TEXT NOT NULL DEFAULT '',
  content_blocks TEXT,
  meta TEXT,
  pasted_blocks TEXT
);

CREATE TABLE IF NOT EXISTS projects (
  id TEXT PRIMARY KEY NOT NULL,
  name TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  instructions TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT
);

CREATE TABLE IF NOT EXISTS memories (
  id TEXT PRIMARY KEY NOT NULL,
  scope_type TEXT NOT NULL DEFAULT 'global',
  category TEXT NOT NULL,
  content TEXT NOT NULL,
  source TEXT NOT NULL DEFAULT 'auto',
  project_id TEXT,
  conversation_id TEXT,
  source_conversation_id TEXT,
  related_conversation_ids_json TEXT NOT NULL DEFAULT '[]',
  conversation_count INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT
);

CREATE TABLE IF NOT EXISTS app_settings (
  key TEXT PRIMARY KEY NOT NULL,
  value TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS provider_configs (
  id TEXT PRIMARY KEY NOT NULL,
  provider TEXT NOT NULL UNIQUE,
  api_key_enc TEXT NOT NULL DEFAULT '',
  base_url TEXT,
  is_verified INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS custom_models (
  id TEXT PRIMARY KEY NOT NULL,
  provider_config_id TEXT NOT NULL REFERENCES provider_configs (id) ON DELETE CASCADE,
  model_id TEXT NOT NULL,
  display_name TEXT NOT NULL,
  supports_thinking INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS pinned_models (
  model_id TEXT PRIMARY KEY NOT NULL,
  sort_order INTEGER NOT NULL,
  pinned_at TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS committee_presets (
  id TEXT PRIMARY KEY NOT NULL,
  name TEXT NOT NULL,
  model_ids_json TEXT NOT NULL,
  icon TEXT NOT NULL DEFAULT 'star',
  sort_order INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ', 'now')),
  updated_at TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ', 'now'))
);

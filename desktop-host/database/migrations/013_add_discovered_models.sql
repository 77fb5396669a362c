CREATE TABLE IF NOT EXISTS discovered_models (
  id TEXT PRIMARY KEY NOT NULL,
  provider_config_id TEXT NOT NULL REFERENCES provider_configs (id) ON DELETE CASCADE,
  model_id TEXT NOT NULL,
  display_name TEXT NOT NULL,
  context_window INTEGER NOT NULL CHECK (context_window >= 0),
  capabilities_json TEXT NOT NULL,
  discovered_at TEXT NOT NULL,
  UNIQUE (provider_config_id, model_id)
);

CREATE INDEX IF NOT EXISTS idx_discovered_models_provider ON discovered_models (provider_config_id);

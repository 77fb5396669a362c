-- Applied by `applyFieldVersionsMigration`, which first adds the column that gives this file its name.
CREATE TABLE IF NOT EXISTS sync_log (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  table_name TEXT NOT NULL,
  row_id TEXT NOT NULL,
  operation TEXT NOT NULL CHECK (operation IN ('INSERT', 'UPDATE', 'DELETE')),
  payload TEXT,
  created_at TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ', 'now')),
  synced_at TEXT
);

CREATE INDEX IF NOT EXISTS idx_sync_log_unsynced ON sync_log (id) WHERE synced_at IS NULL;

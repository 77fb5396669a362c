-- Runs at the start if a file still has any of the seven columns of the retired agent feature. Missing ones are added
-- before.

-- Conversations that were not fully synced must not start syncing now.
UPDATE conversations SET storage_scope = 'device' WHERE sync_policy <> 'full';

-- Agent conversations can still be read in the archive.
UPDATE conversations SET archived = 1 WHERE mode <> 'chat';

CREATE TABLE IF NOT EXISTS archived_agent_steps (
  message_id TEXT PRIMARY KEY NOT NULL REFERENCES messages (id) ON DELETE CASCADE,
  agent_steps TEXT NOT NULL
);

INSERT OR IGNORE INTO archived_agent_steps (message_id, agent_steps)
SELECT id, agent_steps FROM messages WHERE agent_steps IS NOT NULL;

ALTER TABLE conversations DROP COLUMN mode;
ALTER TABLE conversations DROP COLUMN bound_device_id;
ALTER TABLE conversations DROP COLUMN bound_device_name;
ALTER TABLE conversations DROP COLUMN workspace_path;
ALTER TABLE conversations DROP COLUMN workspace_display_name;
ALTER TABLE conversations DROP COLUMN sync_policy;
ALTER TABLE messages DROP COLUMN agent_steps;

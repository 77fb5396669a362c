-- Runs at the start, whenever a file still has columns of the retired agent feature, and then has all seven of them.

-- What did not sync whole must not start to.
UPDATE conversations SET storage_scope = 'device' WHERE sync_policy <> 'full';

-- The conversations stay readable, in the archive.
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

-- When a change was first sent to the cloud. It is still unsynced if the response was lost.
ALTER TABLE sync_log ADD COLUMN sent_at TEXT;

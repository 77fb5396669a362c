-- Earlier releases queued each deletion with the texts of the row, and kept the row's unsent changes before it.
WITH latest AS (
  SELECT max(id) AS id, table_name, row_id, operation, payload FROM sync_log
  WHERE synced_at IS NULL AND table_name GLOB 'chat.*' GROUP BY table_name, row_id
)
DELETE FROM sync_log
WHERE synced_at IS NULL AND id NOT IN (SELECT id FROM latest) AND (table_name, row_id) IN (
  SELECT table_name, row_id FROM latest
  WHERE operation = 'DELETE' OR CASE WHEN json_valid(payload) THEN json_extract(payload, '$.deleted_at') END IS NOT NULL
);

-- Fields of a conversation that have no version don't change in the cloud.
UPDATE sync_log SET payload = CASE table_name
  WHEN 'chat.projects' THEN json_set(payload, '$.name', '', '$.description', '', '$.instructions', NULL)
  ELSE json_set(
    payload, '$.title', '', '$.system_prompt', NULL,
    '$.field_versions', json_object('deleted_at', json_extract(payload, '$.field_versions.deleted_at'))
  )
END
WHERE synced_at IS NULL AND table_name IN ('chat.projects', 'chat.conversations')
  AND CASE WHEN json_valid(payload) THEN json_extract(payload, '$.deleted_at') END IS NOT NULL;

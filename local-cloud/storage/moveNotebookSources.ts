import type { Database } from 'better-sqlite3';

/** Earlier versions stored the sources of a notebook, with their texts, in the notebook itself. */
export function moveNotebookSources(database: Database): void {
  database.exec(`
    INSERT OR IGNORE INTO notebook_sources (owner, id, value)
      SELECT notebooks.id, source.value ->> 0, source.value -> 1
      FROM notebooks, json_each(iif(json_valid(notebooks.value), notebooks.value, '{}'), '$.sources."$map"') AS source
      ORDER BY notebooks.position, source.key;
    UPDATE notebooks SET value = json_remove(value, '$.sources')
      WHERE json_valid(value) AND value -> '$.sources' IS NOT NULL;`);
}

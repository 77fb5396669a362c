import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Database } from 'better-sqlite3';
import { getTableColumns, hasIndex, hasTable } from './schemaInspection';

// Files of earlier releases have many different schemas. Every repair is idempotent: it checks the file first, so it
// changes nothing in a current file and can run at each start.

type Repair = (db: Database, migrationsDir: string) => void;

/** Thrown if a table isn't as the migrations have left it. Counts as damage, like SQLite's errors with this code. */
class DefinitionError extends Error {
  readonly code = 'SQLITE_CORRUPT';
}

/** Migrations that have to check the file first, so they need more than their SQL file. */
export const codedMigrations: Record<string, Repair | undefined> = {
  '001_add_provider_enabled.sql': ensureProviderEnabledColumn,
  '002_add_conversation_agent_fields.sql': ensureConversationAgentFields,
  '003_add_memory_scopes.sql': ensureMemorySchemaCompatibility,
  '004_add_message_pasted_blocks.sql': ensureMessagesSchemaCompatibility,
  '007_add_conversation_field_versions.sql': applyFieldVersionsMigration,
  '008_rename_folders_to_projects.sql': ensureProjectsSchema,
  '009_add_conversation_token_totals.sql': ensureConversationsTokenTotalsColumns,
  '010_add_conversation_models.sql': ensureConversationsModelsColumn,
  '011_add_project_details_and_file_text.sql': ensureProjectsSchema,
  // This SQL needs columns that not every file has. `ensureLegacyCoworkSchemaRetired` runs it where it is needed.
  '014_archive_legacy_cowork.sql': () => {},
  '015_add_device_work_runs.sql': applyDeviceWorkMigration,
  '018_index_messages_again.sql': indexMovedMessages,
};

/** Called each time a file is opened, after the migrations. */
export function runStartupRepairs(db: Database, migrationsDir: string): void {
  ensureLegacyCoworkSchemaRetired(db, migrationsDir);
  ensureMemorySchemaCompatibility(db);
  ensureMessagesSchemaCompatibility(db);
  ensureProjectsSchema(db, migrationsDir);
  ensureConversationsTokenTotalsColumns(db);
  ensureConversationsModelsColumn(db);
  ensureDiscoveredModelsSchemaCompatibility(db, migrationsDir);
}

export function ensureProviderEnabledColumn(db: Database): void {
  addMissingColumns(db, 'provider_configs', ['enabled INTEGER NOT NULL DEFAULT 1']);
}

const AGENT_COLUMNS = [
  "mode TEXT NOT NULL DEFAULT 'chat'",
  'bound_device_id TEXT',
  'bound_device_name TEXT',
  'workspace_path TEXT',
  'workspace_display_name TEXT',
  "sync_policy TEXT NOT NULL DEFAULT 'full'",
];

function ensureConversationAgentFields(db: Database): void {
  addMissingColumns(db, 'conversations', AGENT_COLUMNS);
}

function ensureLegacyCoworkSchemaRetired(db: Database, migrationsDir: string): void {
  if (!hasTable(db, 'conversations') || !hasTable(db, 'messages')) return;
  const conversationColumns = getTableColumns(db, 'conversations');
  const isRetired =
    !AGENT_COLUMNS.some((definition) => conversationColumns.has(columnName(definition))) &&
    !getTableColumns(db, 'messages').has('agent_steps');
  if (isRetired) return;

  const path = join(migrationsDir, '014_archive_legacy_cowork.sql');
  if (!existsSync(path)) {
    throw new Error(`[DatabaseService] Legacy Cowork retirement migration not found at: ${path}`);
  }
  db.transaction(() => {
    ensureConversationAgentFields(db);
    addMissingColumns(db, 'messages', ['agent_steps TEXT']);
    runSqlFile(db, path);
  })();
}

function ensureMemorySchemaCompatibility(db: Database): void {
  if (!hasTable(db, 'memories')) return;
  addMissingColumns(db, 'memories', [
    "scope_type TEXT NOT NULL DEFAULT 'global'",
    'conversation_id TEXT',
    "related_conversation_ids_json TEXT NOT NULL DEFAULT '[]'",
    'deleted_at TEXT',
  ]);
  db.exec(`
    UPDATE memories SET
      scope_type = coalesce(scope_type, 'global'),
      related_conversation_ids_json = CASE
        WHEN trim(coalesce(related_conversation_ids_json, '')) <> '' THEN related_conversation_ids_json
        WHEN source_conversation_id IS NULL THEN '[]'
        ELSE json_array(source_conversation_id)
      END,
      conversation_count = max(coalesce(conversation_count, 0), source_conversation_id IS NOT NULL);
    CREATE INDEX IF NOT EXISTS idx_memories_scope ON memories (scope_type, conversation_id, updated_at DESC);
  `);
}

function ensureMessagesSchemaCompatibility(db: Database): void {
  addMissingColumns(db, 'messages', ['pasted_blocks TEXT']);
}

function applyFieldVersionsMigration(db: Database, migrationsDir: string): void {
  addMissingColumns(db, 'conversations', ["field_versions TEXT NOT NULL DEFAULT '{}'"]);
  runSqlFile(db, join(migrationsDir, '007_add_conversation_field_versions.sql'));
}

function ensureProjectsSchema(db: Database, migrationsDir: string): void {
  if (hasTable(db, 'folders') && !hasTable(db, 'projects')) {
    console.log('[DatabaseService] Reconciling chat schema: renaming folders → projects.');
    db.exec('ALTER TABLE folders RENAME TO projects');
  }
  addMissingColumns(db, 'projects', ["description TEXT NOT NULL DEFAULT ''", 'instructions TEXT', 'deleted_at TEXT']);
  linkToProjects(db, 'conversations');
  linkToProjects(db, 'memories');
  runSqlFile(db, join(migrationsDir, '011_add_project_details_and_file_text.sql'));
  addMissingColumns(db, 'project_files', [
    "extracted_text TEXT NOT NULL DEFAULT ''",
    'char_count INTEGER NOT NULL DEFAULT 0',
  ]);
}

function linkToProjects(db: Database, table: 'conversations' | 'memories'): void {
  if (!hasTable(db, table)) return;
  const columns = getTableColumns(db, table);
  if (columns.has('folder_id') && !columns.has('project_id')) {
    db.exec(`DROP INDEX IF EXISTS idx_${table}_folder; ALTER TABLE ${table} RENAME COLUMN folder_id TO project_id`);
  }
  addMissingColumns(db, table, ['project_id TEXT']);
  db.exec(`CREATE INDEX IF NOT EXISTS idx_${table}_project ON ${table} (project_id) WHERE project_id IS NOT NULL`);
}

function ensureConversationsTokenTotalsColumns(db: Database): void {
  addMissingColumns(db, 'conversations', [
    'total_input_tokens INTEGER NOT NULL DEFAULT 0',
    'total_output_tokens INTEGER NOT NULL DEFAULT 0',
  ]);
}

function ensureConversationsModelsColumn(db: Database): void {
  addMissingColumns(db, 'conversations', ["models TEXT NOT NULL DEFAULT '[]'"]);
}

/** Without space for a copy of the database there may be none for a new index either, and no message has moved. */
function indexMovedMessages(db: Database, migrationsDir: string): void {
  if (db.pragma('auto_vacuum', { simple: true }) === 0) return;
  runSqlFile(db, join(migrationsDir, '018_index_messages_again.sql'));
}

function applyDeviceWorkMigration(db: Database, migrationsDir: string): void {
  if (getTableColumns(db, 'conversations').has('storage_scope')) {
    const columns = getTableColumns(db, 'work_runs');
    const missing = [
      ...['id', 'conversation_id', 'status', 'snapshot_json', 'created_at', 'updated_at'].filter(
        (column) => !columns.has(column),
      ),
      ...['idx_conversations_storage_scope', 'idx_work_runs_conversation', 'idx_work_runs_active'].filter(
        (index) => !hasIndex(db, index),
      ),
    ];
    if (missing.length > 0) throw new Error(`Migration 015 local Work schema is incomplete: ${missing.join(', ')}`);
  } else {
    runSqlFile(db, join(migrationsDir, '015_add_device_work_runs.sql'));
  }
  addMissingColumns(db, 'conversations', ["kind TEXT NOT NULL DEFAULT 'chat'"]);
}

function ensureDiscoveredModelsSchemaCompatibility(db: Database, migrationsDir: string): void {
  db.transaction(() => {
    if (!hasTable(db, 'discovered_models') || !hasIndex(db, 'idx_discovered_models_provider')) {
      const path = join(migrationsDir, '013_add_discovered_models.sql');
      if (!existsSync(path)) {
        throw new Error(`[DatabaseService] Discovered-model schema repair file not found at: ${path}`);
      }
      console.log('[DatabaseService] Reconciling missing provider model-discovery schema.');
      runSqlFile(db, path);
    }
    verifyDiscoveredModels(db);
  })();
}

/** Throws if the table has another schema. Such a table is never rebuilt. */
function verifyDiscoveredModels(db: Database): void {
  const columns = new Map(
    db
      .prepare<[], { name: string; notnull: number; pk: number }>(
        "SELECT * FROM pragma_table_info('discovered_models')",
      )
      .all()
      .map((column) => [column.name, column]),
  );
  const required = [
    'provider_config_id',
    'model_id',
    'display_name',
    'context_window',
    'capabilities_json',
    'discovered_at',
  ];
  const missing = ['id', ...required].filter((name) => !columns.has(name));
  if (missing.length > 0) {
    throw new DefinitionError(`[DatabaseService] discovered_models is missing column(s): ${missing.join(', ')}`);
  }
  const keyColumns = [...columns.values()].filter((column) => column.pk > 0).map((column) => column.name);
  if (keyColumns.join() !== 'id')
    throw new DefinitionError('[DatabaseService] discovered_models.id must be the primary key');
  for (const name of required) {
    if (!columns.get(name)?.notnull)
      throw new DefinitionError(`[DatabaseService] discovered_models.${name} must be NOT NULL`);
  }

  const providerKey = db
    .prepare(`
      SELECT 1 FROM pragma_foreign_key_list('discovered_models')
      WHERE "from" = 'provider_config_id' AND "table" = 'provider_configs' AND "to" = 'id'
        AND on_delete = 'CASCADE' COLLATE NOCASE
    `)
    .get();
  if (!providerKey) throw new DefinitionError('[DatabaseService] discovered_models provider foreign key is invalid');

  const indexedColumns = (index: string) =>
    db.prepare<[string], string>('SELECT name FROM pragma_index_info(?)').pluck().all(index).join();
  if (indexedColumns('idx_discovered_models_provider') !== 'provider_config_id') {
    throw new DefinitionError('[DatabaseService] discovered_models provider lookup index is invalid');
  }
  const uniqueIndexes = db
    .prepare<[], string>(`SELECT name FROM pragma_index_list('discovered_models') WHERE "unique"`)
    .pluck()
    .all();
  if (!uniqueIndexes.some((index) => indexedColumns(index) === 'provider_config_id,model_id')) {
    throw new DefinitionError('[DatabaseService] discovered_models provider/model uniqueness is missing');
  }
}

function addMissingColumns(db: Database, table: string, definitions: string[]): void {
  if (!hasTable(db, table)) return;
  const columns = getTableColumns(db, table);
  for (const definition of definitions) {
    const column = columnName(definition);
    if (columns.has(column)) continue;
    console.log(`[DatabaseService] Reconciling ${table} schema: adding missing ${column} column.`);
    db.exec(`ALTER TABLE ${table} ADD COLUMN ${definition}`);
  }
}

function columnName(definition: string): string {
  return definition.slice(0, definition.indexOf(' '));
}

function runSqlFile(db: Database, path: string): void {
  db.exec(readFileSync(path, 'utf8'));
}

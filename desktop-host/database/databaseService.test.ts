/*
 * Opens real database files with DatabaseService and checks what happens to their content. Most
 * tests first create or fill a file, close it, change it through a separate connection or as raw
 * bytes, and then open it through the service. Together they cover four rules: a refused file
 * keeps its bytes, a failed migration leaves nothing behind, files of old releases reach the
 * current schema, and an open service stays with one path.
 */
import { cpSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { describe, expect, test } from 'vitest';
import { DatabaseService } from './databaseService';
import { createTestFolder, expectIndexInStep, openTestProfile, RESOURCES } from './openTestProfile.testing';
import { getTableColumns } from './schemaInspection';

/**
 * The service also takes the length of its migration plan as the newest version it supports, so
 * counting the files gives the same number.
 */
const LATEST_VERSION = readdirSync(join(RESOURCES, 'migrations')).length;
const NEXT_VERSION = LATEST_VERSION + 1;

/**
 * Works on its own connection, past the checks of the service, and creates the file if it doesn't
 * exist. The connection must be closed again: as the last one, it then moves a write-ahead log
 * into the file, where the byte comparisons can see the change.
 */
function changeFile(path: string, sql: string): void {
  const db = new Database(path);
  db.exec(sql);
  db.close();
}

describe('a file that cannot be opened is not changed', () => {
  test.each([
    {
      file: 'of a newer release',
      // Only the ledger changes. With 20 migrations this records version 21, which is refused
      // before any migration runs.
      damage: (path: string) =>
        changeFile(path, `INSERT INTO schema_migrations (version, name) VALUES (${NEXT_VERSION}, 'next')`),
      error: `Database migration version ${NEXT_VERSION} is newer than this app supports (${LATEST_VERSION})`,
    },
    {
      file: 'that is not a database',
      // Twelve characters repeated 500 times give 6000 bytes, so the file is long enough to have a
      // header, but not one of SQLite.
      damage: (path: string) => writeFileSync(path, 'Dear diary, '.repeat(500)),
      error: 'file is not a database',
    },
    {
      file: 'with a broken page',
      // Keeps the first 100 bytes, the file header, so SQLite still takes the file for a database.
      // Bytes 100 to 4095 are overwritten, where the table of all definitions begins.
      damage: (path: string) => writeFileSync(path, readFileSync(path).fill(7, 100, 4096)),
      error: 'database disk image is malformed',
    },
    {
      file: 'with another schema of the model table',
      // The ledger stays complete, so no migration runs and the nullable context_window has to be
      // found after that step.
      damage: (path: string) =>
        changeFile(
          path,
          `DROP TABLE discovered_models;
           CREATE TABLE discovered_models (
             id TEXT PRIMARY KEY, provider_config_id TEXT NOT NULL, model_id TEXT NOT NULL, display_name TEXT NOT NULL,
             context_window INTEGER, capabilities_json TEXT NOT NULL, discovered_at TEXT NOT NULL
           );
           CREATE INDEX idx_discovered_models_provider ON discovered_models (provider_config_id)`,
        ),
      error: 'discovered_models.context_window must be NOT NULL',
    },
  ])('$file', ({ damage, error }) => {
    const path = join(createTestFolder(), 'quorvanel.db');
    openTestProfile(path).service.close();
    damage(path);
    // Read after the damage, because the rule is that opening changes nothing further.
    const before = readFileSync(path);

    const service = new DatabaseService(RESOURCES);
    expect(() => service.initialize(path)).toThrow(error);
    // The service keeps a connection only once every step has succeeded, so a failed start leaves
    // none to use.
    expect(() => service.getDb()).toThrow('Database not initialized');
    expect(readFileSync(path).equals(before)).toBe(true);
  });
});

test('a failed migration is rolled back, and runs again once it is fixed', () => {
  const folder = createTestFolder();
  const path = join(folder, 'quorvanel.db');
  openTestProfile(path).service.close();
  const resources = join(folder, 'resources');
  // The test adds a migration, so it needs its own copy of the resources.
  cpSync(RESOURCES, resources, { recursive: true });
  // The version is padded to three digits, so that 21 becomes 021.
  const migration = join(resources, 'migrations', `${String(NEXT_VERSION).padStart(3, '0')}_add_drafts.sql`);
  const service = new DatabaseService(resources);

  // The first statement succeeds and the second fails. If the table drafts were not rolled back,
  // creating it again below would fail.
  writeFileSync(migration, 'CREATE TABLE drafts (id TEXT); INSERT INTO missing VALUES (1);');
  expect(() => service.initialize(path)).toThrow('no such table: missing');
  writeFileSync(migration, 'CREATE TABLE drafts (id TEXT);');
  // The same service can try again, because it holds no connection after a failure and loads the
  // plan on each attempt.
  service.initialize(path);
  expect(getTableColumns(service.getDb(), 'drafts')).toEqual(new Set(['id']));
  service.close();
});

test('an old file that contains only settings gets all tables', () => {
  const path = join(createTestFolder(), 'quorvanel.db');
  // Without a ledger and without conversations, the file is treated as new, so the initial schema
  // must cope with an app_settings that already exists.
  changeFile(path, 'CREATE TABLE app_settings (key TEXT PRIMARY KEY, value TEXT, updated_at TEXT)');
  expect(openTestProfile(path).conversations.list()).toEqual([]);
});

test('a process can open only one profile', () => {
  const folder = createTestFolder();
  const { service } = openTestProfile(join(folder, 'a.db'));
  // The path that is already open is accepted again and returns early, without a second
  // connection.
  service.initialize(join(folder, 'b', '..', 'a.db'));
  expect(() => service.initialize(join(folder, 'b.db'))).toThrow('cannot switch profiles');
  // The check for an absolute path comes before the one for an open database, hence the other type
  // of error.
  expect(() => service.initialize('a.db')).toThrow(TypeError);
});

/**
 * Has conversations but no schema_migrations, which leads to the recovery of a historical schema.
 * The rows hold the values that need converting: a cowork conversation, a sync policy of none, and
 * memories whose counts don't fit their links.
 */
const FIRST_RELEASE = `
  CREATE TABLE folders (id TEXT PRIMARY KEY, name TEXT NOT NULL, created_at TEXT NOT NULL, updated_at TEXT NOT NULL);
  CREATE TABLE conversations (
    id TEXT PRIMARY KEY, title TEXT, folder_id TEXT, pinned INTEGER DEFAULT 0, starred INTEGER DEFAULT 0,
    archived INTEGER DEFAULT 0, default_model_id TEXT, system_prompt TEXT, message_count INTEGER DEFAULT 0,
    created_at TEXT, updated_at TEXT, deleted_at TEXT, mode TEXT NOT NULL DEFAULT 'chat', sync_policy TEXT DEFAULT 'full'
  );
  CREATE INDEX idx_conversations_folder ON conversations (folder_id);
  CREATE TABLE messages (
    id TEXT PRIMARY KEY, conversation_id TEXT, role TEXT, content TEXT, model_id TEXT, status TEXT, parent_id TEXT,
    content_blocks TEXT, meta TEXT, created_at TEXT, deleted_at TEXT
  );
  CREATE TABLE memories (
    id TEXT PRIMARY KEY, category TEXT, content TEXT, source TEXT, folder_id TEXT, source_conversation_id TEXT,
    related_conversation_ids_json TEXT, conversation_count INTEGER, created_at TEXT, updated_at TEXT
  );
  CREATE TABLE app_settings (key TEXT PRIMARY KEY, value TEXT, updated_at TEXT);
  CREATE TABLE provider_configs (
    id TEXT PRIMARY KEY, provider TEXT UNIQUE, api_key_enc TEXT, base_url TEXT, is_verified INTEGER, created_at TEXT,
    updated_at TEXT
  );
  INSERT INTO folders VALUES ('f', 'Garden', '2024', '2024');
  INSERT INTO conversations (id, title, folder_id, updated_at) VALUES ('c', 'Roses', 'f', '2024');
  INSERT INTO conversations (id, title, mode, sync_policy) VALUES ('agent', 'Tidy my disk', 'cowork', 'none');
  INSERT INTO messages (id, conversation_id, role, content, created_at) VALUES ('m', 'c', 'user', 'pruning', '2024');
  INSERT INTO memories (id, content, source_conversation_id, conversation_count) VALUES ('learnt', '', 'c', 0);
  INSERT INTO memories (id, content, conversation_count) VALUES ('told', '', -3);
`;

test('a file of the first release gets the current schema and keeps its content', () => {
  const path = join(createTestFolder(), 'quorvanel.db');
  changeFile(path, FIRST_RELEASE);

  const old = openTestProfile(path);
  expect(old.projects.list()).toMatchObject([{ id: 'f', name: 'Garden', description: '' }]);
  // The policy wasn't given, so the column default full applies, which becomes the scope cloud.
  // The policy none becomes device.
  expect(old.conversations.listByProject('f')).toMatchObject([
    { title: 'Roses', kind: 'chat', storage_scope: 'cloud' },
  ]);
  // The row was stored with archived = 0, so it is the upgrade that puts a cowork conversation
  // among the archived ones.
  expect(old.conversations.listArchived()).toMatchObject([{ id: 'agent', storage_scope: 'device' }]);
  expect(old.messages.search('pruning')).toMatchObject([{ id: 'm' }]);
  expectIndexInStep(old.db);
  // The memory with a source conversation gets it as its only related one and a count of 1. The
  // one without gets an empty list, and its -3 becomes 0.
  expect(
    old.db.prepare('SELECT id, related_conversation_ids_json, conversation_count FROM memories').raw().all(),
  ).toEqual([
    ['learnt', '["c"]', 1],
    ['told', '[]', 0],
  ]);

  // Maps each name in the schema to its columns. They are sorted, because a column added by a
  // migration can stand in another place than in a new file.
  const shape = (db: Database.Database) => {
    const names = db.prepare<[], string>("SELECT name FROM sqlite_master WHERE name NOT LIKE 'sqlite_%'").pluck().all();
    return Object.fromEntries(names.map((name) => [name, [...getTableColumns(db, name)].sort()]));
  };
  // This table exists only in the upgraded file, so it is left out before the comparison with a
  // new one.
  const { archived_agent_steps: _, ...upgraded } = shape(old.db);
  expect(upgraded).toEqual(shape(openTestProfile().db));

  // Asks the service for the connection each time, since the one in old.db is closed before the
  // second call.
  const schema = () => old.service.getDb().prepare('SELECT sql FROM sqlite_master').pluck().all();
  const before = schema();
  old.service.close();
  // Opening a current file again must not alter its schema, although the startup repairs run each
  // time.
  old.service.initialize(path);
  expect(schema()).toEqual(before);
});

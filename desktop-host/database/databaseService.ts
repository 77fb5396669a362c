import { accessSync, constants, existsSync, mkdirSync, readFileSync } from 'node:fs';
import { dirname, isAbsolute, join, resolve } from 'node:path';
import type Database from 'better-sqlite3';
import { loadMigrationPlan, type MigrationPlanEntry } from './migrationPlan';
import { openWithLog } from './openWithLog';
import { finishReplacement } from './replaceDatabase';
import { hasTable } from './schemaInspection';
import { codedMigrations, runStartupRepairs } from './schemaRepairs';

/** The migration that builds the search index again. */
const INDEX_MIGRATION = 18;

/** Thrown if a later release has changed the file. This release could only damage it. */
export class NewerDatabaseError extends Error {
  override name = 'NewerDatabaseError';
}

/** Owns the only open profile database of the host process, and migrates it before it can be used. */
export class DatabaseService {
  private db: Database.Database | null = null;
  private databasePath: string | null = null;

  /** @param resourcesDir the folder that holds `schema.sql` and `migrations/`. */
  constructor(private readonly resourcesDir: string) {}

  /**
   * Opens and migrates the database. Throws on every failure, with the file closed again. A failed migration is rolled
   * back.
   */
  initialize(databasePath: string): void {
    if (!databasePath.trim() || !isAbsolute(databasePath)) {
      throw new TypeError('Database path must be a non-empty absolute path');
    }
    const path = resolve(databasePath);
    if (this.db) {
      if (path !== this.databasePath)
        throw new Error('DatabaseService cannot switch profiles inside one process lifetime');
      console.log('[DatabaseService] Already initialized, skipping.');
      return;
    }

    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    finishReplacement(path);
    // Otherwise SQLite would open the file read-only, and create a file beside it that can't be written later either.
    if (existsSync(path)) accessSync(path, constants.W_OK);
    console.log('[DatabaseService] Opening selected local profile database.');
    const db = openWithLog(path);
    try {
      applyPragmas(db);
      const plan = loadMigrationPlan(this.migrationsDir);
      if (this.applyInitialSchema(db, plan) !== 'recovered-historical') this.applyMigrations(db, plan);
      runStartupRepairs(db, this.migrationsDir);
    } catch (error) {
      db.close();
      throw error;
    }
    this.db = db;
    this.databasePath = path;
    console.log('[DatabaseService] Database initialized successfully.');
  }

  getDb(): Database.Database {
    if (!this.db) throw new Error('[DatabaseService] Database not initialized. Call initialize() first.');
    return this.db;
  }

  close(): void {
    if (!this.db) return;
    console.log('[DatabaseService] Closing database...');
    this.db.close();
    this.db = null;
    this.databasePath = null;
    console.log('[DatabaseService] Database closed.');
  }

  private get migrationsDir(): string {
    return join(this.resourcesDir, 'migrations');
  }

  private applyInitialSchema(
    db: Database.Database,
    plan: MigrationPlanEntry[],
  ): 'existing' | 'recovered-historical' | 'fresh' {
    if (hasTable(db, 'schema_migrations')) {
      console.log('[DatabaseService] Schema already applied, skipping initial DDL.');
      return 'existing';
    }
    const schemaPath = join(this.resourcesDir, 'schema.sql');
    if (!existsSync(schemaPath)) throw new Error(`[DatabaseService] Schema file not found at: ${schemaPath}`);
    const schema = readFileSync(schemaPath, 'utf8');

    // A file without conversations was never used and may contain only settings, so it is treated as a new one.
    if (hasTable(db, 'conversations')) {
      console.log('[DatabaseService] Recovering historical schema without a migration ledger.');
      db.transaction(() => {
        db.exec(`
          CREATE TABLE schema_migrations (
            version INTEGER PRIMARY KEY,
            name TEXT NOT NULL,
            applied_at TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ', 'now'))
          )
        `);
        this.applyMigrations(db, plan);
        db.exec(schema);
      })();
      console.log('[DatabaseService] Historical no-ledger schema recovered successfully.');
      return 'recovered-historical';
    }

    console.log('[DatabaseService] Applying initial schema...');
    db.transaction(() => db.exec(schema))();
    console.log('[DatabaseService] Initial schema applied successfully.');
    return 'fresh';
  }

  private applyMigrations(db: Database.Database, plan: MigrationPlanEntry[]): void {
    const applied = db.prepare<[], unknown>('SELECT version FROM schema_migrations ORDER BY version').pluck().all();
    const newestSupported = plan.length;
    for (const version of applied) {
      if (!Number.isSafeInteger(version) || Number(version) < 1) {
        throw new Error(`[DatabaseService] Invalid migration ledger version: ${version}`);
      }
      if (Number(version) > newestSupported) {
        throw new NewerDatabaseError(
          `[DatabaseService] Database migration version ${version} is newer than this app supports (${newestSupported})`,
        );
      }
    }

    if (!applied.includes(INDEX_MIGRATION)) enableShrinking(db);
    const record = db.prepare('INSERT INTO schema_migrations (version, name) VALUES (?, ?)');
    for (const { version, file, path } of plan) {
      if (applied.includes(version)) continue;
      console.log(`[DatabaseService] Applying migration ${version}: ${file}`);
      db.transaction(() => {
        const migrate = codedMigrations[file];
        if (migrate) migrate(db, this.migrationsDir);
        else db.exec(readFileSync(path, 'utf8'));
        record.run(version, file.replace(/\.sql$/, ''));
      })();
      console.log(`[DatabaseService] Migration ${version} applied successfully.`);
    }
  }
}

/**
 * Rewrites a file of an earlier release, so that it can return the space of deleted rows to the disk. This moves rows,
 * and the search index refers to their places: the migration that builds it again must still follow.
 */
function enableShrinking(db: Database.Database): void {
  if (db.inTransaction || db.pragma('auto_vacuum', { simple: true }) !== 0) return;
  try {
    // A copy would lack the rows that a damaged page hides.
    if (db.pragma('quick_check(1)', { simple: true }) !== 'ok') throw new Error('The file is damaged');
    // A copy in memory could be too large.
    db.pragma('temp_store = FILE');
    db.pragma('auto_vacuum = INCREMENTAL');
    try {
      db.exec('VACUUM');
    } finally {
      // Even if this failed, the log has grown by up to the size of the database.
      db.pragma('wal_checkpoint(TRUNCATE)');
    }
  } catch (error) {
    // For example without space for the copy. The file then only keeps its size.
    console.warn('[DatabaseService] Could not rewrite the database:', error);
  } finally {
    db.pragma('temp_store = MEMORY');
  }
}

function applyPragmas(db: Database.Database): void {
  db.pragma('foreign_keys = ON');
  db.pragma('busy_timeout = 5000');
  db.pragma('synchronous = NORMAL');
  db.pragma('cache_size = -64000');
  db.pragma('temp_store = MEMORY');
  // Overwrites deleted text. Only pages that become free as a whole keep it, until they are returned to the disk.
  db.pragma('secure_delete = FAST');
  console.log('[DatabaseService] Pragmas applied (WAL, FK, cache 64MB).');
}

import type { Database } from 'better-sqlite3';

/** Returns an empty set if the table doesn't exist. */
export function getTableColumns(db: Database, table: string): Set<string> {
  return new Set(db.prepare<[string], string>('SELECT name FROM pragma_table_info(?)').pluck().all(table));
}

export function hasTable(db: Database, name: string): boolean {
  return hasObject(db, 'table', name);
}

export function hasIndex(db: Database, name: string): boolean {
  return hasObject(db, 'index', name);
}

function hasObject(db: Database, type: 'table' | 'index', name: string): boolean {
  return db.prepare('SELECT 1 FROM sqlite_master WHERE type = ? AND name = ?').get(type, name) !== undefined;
}

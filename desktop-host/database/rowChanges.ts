import type { Database } from 'better-sqlite3';

type RowChanges = Record<string, unknown>;

/** Returns the changes to allowed columns that have a value. Null is a value. */
export function pickChanges(changes: object, allowedColumns: readonly string[]): RowChanges {
  return Object.fromEntries(
    Object.entries(changes).filter(([column, value]) => value !== undefined && allowedColumns.includes(column)),
  );
}

/** The column names become part of the SQL text, so `changes` must come from `pickChanges`. */
export function updateRow(db: Database, table: string, id: string, changes: RowChanges): void {
  const assignments = Object.keys(changes).map((column) => `${column} = @${column}`);
  db.prepare(`UPDATE ${table} SET ${assignments.join(', ')} WHERE id = @id`).run({ ...changes, id });
}

/**
 * Returns an INSERT statement with named parameters. Take `columns` from the keys of a row, so that new columns aren't
 * forgotten.
 */
export function insertSql(table: string, columns: readonly string[]): string {
  return `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map((column) => `@${column}`).join(', ')})`;
}

/** Returns an INSERT statement that overwrites the row with the same key, except for the kept columns. */
export function upsertSql(
  table: string,
  columns: readonly string[],
  keptColumns: readonly string[] = [],
  key = 'id',
): string {
  const overwritten = columns.filter((column) => column !== key && !keptColumns.includes(column));
  const assignments = overwritten.map((column) => `${column} = excluded.${column}`);
  return `${insertSql(table, columns)} ON CONFLICT (${key}) DO UPDATE SET ${assignments.join(', ')}`;
}

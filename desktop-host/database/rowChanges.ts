import type { Database } from 'better-sqlite3';

type RowChanges = Record<string, unknown>;

/** Of the changes, those to the allowed columns that have a value. Null is a value. */
export function pickChanges(changes: object, allowedColumns: readonly string[]): RowChanges {
  return Object.fromEntries(
    Object.entries(changes).filter(([column, value]) => value !== undefined && allowedColumns.includes(column)),
  );
}

/** The column names become part of the statement: they must come from `pickChanges`. */
export function updateRow(db: Database, table: string, id: string, changes: RowChanges): void {
  const assignments = Object.keys(changes).map((column) => `${column} = @${column}`);
  db.prepare(`UPDATE ${table} SET ${assignments.join(', ')} WHERE id = @id`).run({ ...changes, id });
}

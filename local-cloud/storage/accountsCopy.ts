import { existsSync, readFileSync } from 'node:fs';
import type { Database } from 'better-sqlite3';
import { listOf, parseJson } from '../../common/jsonObject';
import { replacePrivateFile } from '../../desktop-host/replacePrivateFile';

// A copy of a few rows, for a database that is lost, or of which nothing can be read. Without it, users would have to
// sign up again and get new account ids, under which the app wouldn't find their local data.

const TABLES = ['cloud', 'accounts', 'sessions'];

interface CopiedRow {
  table: string;
  owner: string;
  id: string;
  value: string;
}

export function saveAccounts(database: Database, databasePath: string): void {
  const rows = TABLES.flatMap((table) =>
    database.prepare<[string], CopiedRow>(`SELECT ? AS "table", owner, id, value FROM ${table}`).all(table),
  );
  const text = JSON.stringify(rows);
  const file = fileOf(databasePath);
  if (!existsSync(file) || readFileSync(file, 'utf8') !== text) replacePrivateFile(file, text);
}

/** Adds the rows that are missing. */
export function restoreAccounts(database: Database, databasePath: string): void {
  const file = fileOf(databasePath);
  const rows = existsSync(file) ? listOf(parseJson(readFileSync(file, 'utf8'))) : [];
  for (const { table, owner, id, value } of rows as CopiedRow[]) {
    if (!TABLES.includes(table)) continue;
    database.prepare(`INSERT OR IGNORE INTO ${table} (owner, id, value) VALUES (?, ?, ?)`).run(owner, id, value);
  }
}

const fileOf = (databasePath: string) => `${databasePath}.accounts`;

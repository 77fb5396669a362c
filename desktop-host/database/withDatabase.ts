import Database from 'better-sqlite3';

/** Opens an existing file for a moment, as it stands: nothing is migrated. Throws when that fails. */
export function withDatabase<Result>(
  path: string,
  { readonly }: { readonly: boolean },
  use: (db: Database.Database) => Result,
): Result {
  const db = new Database(path, { readonly, fileMustExist: true });
  try {
    return use(db);
  } finally {
    db.close();
  }
}

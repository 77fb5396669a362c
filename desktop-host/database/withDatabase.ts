import Database from 'better-sqlite3';

/**
 * Opens an existing file, calls `use` and closes the file again. The file isn't migrated. Throws if it can't be opened.
 */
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

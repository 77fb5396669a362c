/** Returns whether SQLite has reported that a file is damaged, or isn't a database. */
export function isDamage(error: unknown): boolean {
  return error instanceof Error && 'code' in error && /^SQLITE_(CORRUPT|NOTADB)/.test(String(error.code));
}

/**
 * The same for an error of the start. SQLite refuses a statement of the start only if the definitions in the file are
 * damaged, or missing because the disk was full.
 */
export function isDamageAtStart(error: unknown): boolean {
  return isDamage(error) || (error as { code?: unknown }).code === 'SQLITE_ERROR';
}

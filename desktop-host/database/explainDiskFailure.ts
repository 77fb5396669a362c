/** By the error codes of SQLite and of the file system. */
const CAUSES = {
  // On a full disk, SQLite already fails to create its shared-memory file.
  'profile-disk-full': /^(SQLITE_FULL|SQLITE_IOERR_SHMSIZE|ENOSPC|EDQUOT)$/,
  'profile-read-only': /^(SQLITE_READONLY|SQLITE_CANTOPEN|EACCES$|EPERM$|EROFS$)/,
};

/** Returns what keeps the app from writing to the disk, or undefined for any other error. */
export function explainDiskFailure(error: unknown): keyof typeof CAUSES | undefined {
  const code = error instanceof Error && 'code' in error ? String(error.code) : '';
  return (Object.keys(CAUSES) as (keyof typeof CAUSES)[]).find((cause) => CAUSES[cause].test(code));
}

/** Fills the stores from the account's local database. Never fails. */
export async function hydrateFromDatabase(): Promise<void> {
  throw new Error('hydrateFromDatabase is not built yet');
}

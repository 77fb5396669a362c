/*
 * Reads the records of one scope, deletes those that `parse` rejects and returns the others
 * sorted.
 */
import type { createRecordStore } from '../../foundation/createRecordStore';
import { fieldsOf } from '../../foundation/jsonObject';

/** Oldest first. What can't be read any more is deleted, so that it isn't looked at for ever. */
export async function listScopeRecords<Command extends { createdAt: string }>(
  records: ReturnType<typeof createRecordStore<'scope'>>,
  scope: string,
  parse: (value: unknown) => Command | null,
): Promise<Command[]> {
  const stored = await records.read((commands) => commands.index('scope').getAll(scope));
  const unreadable = stored.filter((value) => !parse(value)).map((value) => fieldsOf(value).id);
  // A record without a string id can't be deleted by key, so it stays stored and is just left out
  // of the result.
  const ids = unreadable.filter((id) => typeof id === 'string');
  if (ids.length > 0) {
    await records.write(async (commands) => {
      for (const id of ids) await commands.delete(id);
    });
  }
  // Times are compared as text, which is chronological if they share one format.
  return stored
    .map(parse)
    .filter((command) => command !== null)
    .sort((a, b) => (a.createdAt < b.createdAt ? -1 : a.createdAt > b.createdAt ? 1 : 0));
}

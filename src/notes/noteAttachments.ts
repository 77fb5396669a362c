import { getBrowserStorage, readAccountStorage, writeAccountStorage } from '../foundation/account/accountStorage';
import { currentAccountScope } from '../foundation/account/currentAccountScope';
import { createRecordStore } from '../foundation/device/createRecordStore';
import { createRandomId } from '../foundation/ids';

const SCOPE_TOKEN_KEY = 'qv.notes.attachments.scope-token.v1';
const SCOPE_TOKEN = /^[0-9a-f-]{36}$/i;

const attachments = createRecordStore<'scope-note' | 'scope-sha'>({
  database: 'quorvanel-notes-attachments',
  store: 'attachments',
  indexes: { 'scope-note': ['scope', 'noteId'], 'scope-sha': ['scope', 'sha256'] },
  unavailable: 'Notes attachment storage is unavailable',
});

/**
 * Returns a random token that represents the account in this database, so that the account itself isn't stored. Null if
 * no one is signed in, or if the token can't be stored.
 */
export function getNotesAttachmentScope(): string | null {
  const scope = currentAccountScope();
  const storage = getBrowserStorage();
  const known = readAccountStorage(storage, SCOPE_TOKEN_KEY, scope);
  if (known && SCOPE_TOKEN.test(known)) return known;
  const token = createRandomId();
  return writeAccountStorage(storage, SCOPE_TOKEN_KEY, scope, token) ? token : null;
}

/** Resolves to the number of deleted attachments. */
export async function deleteNoteAttachments(scopeToken: string, noteId: string): Promise<number> {
  const scope = scopeToken.trim();
  if (!SCOPE_TOKEN.test(scope)) throw new TypeError('Notes attachment scope is invalid');
  if (!noteId.trim() || noteId.length > 512) throw new TypeError('Note id is invalid');
  return attachments.write(async (records) => {
    const ids = await records.index('scope-note').getAllKeys([scope, noteId]);
    await Promise.all(ids.map((id) => records.delete(id)));
    return ids.length;
  });
}

import { randomBytes } from 'node:crypto';
import { type Account, type AccountRecord, hashPassword, hashToken, openAccount } from './accounts';
import type { CloudDatabase } from './storage/cloudDatabase';
import { RecordList } from './storage/recordList';
import { RecordMap } from './storage/recordMap';
import type { ListTable, RecordTable } from './storage/tables';

export type CloudData = ReturnType<typeof openCloudData>;

/** All data of the cloud: its accounts, and what doesn't belong to a single one. */
export function openCloudData(database: CloudDatabase) {
  const records = <Value>(table: RecordTable, owner?: string) => new RecordMap<Value>(database, table, owner);
  const accounts = records<AccountRecord>('accounts');
  const secrets = records<string>('cloud');
  const open = (record: AccountRecord | undefined): Account | undefined => record && openAccount(database, record);

  return {
    records,
    change: <Result>(act: () => Result) => database.change(act),
    list: <Entry>(table: ListTable, owner: string) => new RecordList<Entry>(database, table, owner),
    /** Signs the access tokens. Stored, so that they stay valid after a restart. */
    tokenSecret: database.change(() => {
      const known = secrets.get('tokenSecret');
      if (known) return known;
      const secret = randomBytes(32).toString('hex');
      secrets.set('tokenSecret', secret);
      return secret;
    }),

    addAccount(record: AccountRecord): Account {
      accounts.set(record.id, record);
      return openAccount(database, record);
    },
    /** Also ends all sessions. */
    setPassword({ id }: Account, password: string): void {
      database.change(() => {
        const record = accounts.get(id);
        if (record) accounts.set(id, { ...record, passwordHash: hashPassword(password) });
        records('sessions', id).clear();
      });
    },
    accounts: () => accounts.values().map((record) => openAccount(database, record)),
    account: (id: string) => open(accounts.get(id)),
    accountByEmail: (email: string) => open(accounts.find('email = ?', email.trim().toLowerCase())[0]),
    /** Returns the session that a refresh token renews, and its account. */
    sessionByToken(refreshToken: string): { account: Account; sessionId: string } | undefined {
      const sql = 'SELECT owner, id FROM sessions WHERE token_hash = ?';
      const session = database.first<{ owner: string; id: string }>(sql, hashToken(refreshToken));
      const account = session && open(accounts.get(session.owner));
      return account && { account, sessionId: session.id };
    },
    /** Returns the owner of a record, for requests that contain only its id. */
    ownerOf: (table: RecordTable, id: string, column = 'id'): string | undefined =>
      database.first<{ owner: string }>(`SELECT owner FROM ${table} WHERE ${column} = ?`, id)?.owner,
  };
}

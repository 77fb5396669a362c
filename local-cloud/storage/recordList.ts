import type { CloudDatabase } from './cloudDatabase';
import { packValue, unpackValue } from './packValue';
import type { ListTable } from './tables';

/**
 * Append-only log: the events of one owner, in order. Entries are only added, so that a position in the list can be
 * used as a cursor.
 */
export class RecordList<Entry> {
  constructor(
    private readonly database: CloudDatabase,
    private readonly table: ListTable,
    private readonly owner: string,
  ) {}

  get length(): number {
    const sql = `SELECT max(position) AS last FROM ${this.table} WHERE owner = ?`;
    return this.database.first<{ last: number | null }>(sql, this.owner)?.last ?? 0;
  }

  push(...entries: Entry[]): void {
    const { length } = this;
    entries.forEach((entry, index) => {
      const sql = `INSERT INTO ${this.table} (owner, position, value) VALUES (?, ?, ?)`;
      this.database.run(sql, this.owner, length + index + 1, packValue(entry));
    });
  }

  /** Counted from 0, as in an array. */
  slice(start: number, end: number): Entry[] {
    const sql = `SELECT value FROM ${this.table} WHERE owner = ? AND position > ? AND position <= ? ORDER BY position`;
    const rows = this.database.all<{ value: string }>(sql, this.owner, start, end);
    return rows.map(({ value }) => unpackValue(value) as Entry);
  }

  clear(): void {
    this.database.run(`DELETE FROM ${this.table} WHERE owner = ?`, this.owner);
  }
}

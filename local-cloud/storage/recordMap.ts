/*
 * Stores the records of one owner as packed JSON text in a table and turns them back into values
 * on reading. Within a change, a value that was read or set is also kept in `database.read`, with
 * its text and a `save` callback, so that further reads return the same object and an edit in
 * place can be stored. Tables marked `isSetWhole` skip this, so an edited value reaches them only
 * through `set`.
 */
import type { CloudDatabase } from './cloudDatabase';
import { packValue, unpackValue } from './packValue';
import { type RecordTable, tableOf } from './tables';

interface Row {
  id: string;
  value: string;
}

/** The rows of one owner, used like a `Map`, in the order in which they were added. */
export class RecordMap<Value> {
  constructor(
    private readonly database: CloudDatabase,
    private readonly table: RecordTable,
    private readonly owner = '',
  ) {}

  get size(): number {
    return this.count('TRUE');
  }

  /**
   * Stops at the first row instead of counting all of them.
   */
  get isEmpty(): boolean {
    return this.select('1', 'TRUE LIMIT 1').length === 0;
  }

  has(id: string): boolean {
    return this.database.first(`SELECT 1 FROM ${this.table} WHERE id = ? AND owner = ?`, id, this.owner) !== undefined;
  }

  get(id: string): Value | undefined {
    const row = this.database.first<Row>(
      `SELECT id, value FROM ${this.table} WHERE id = ? AND owner = ?`,
      id,
      this.owner,
    );
    return row && this.open(row);
  }

  set(id: string, value: Value): this {
    // Packed before anything is written: a value that JSON can't hold, such as a BigInt, throws
    // here and leaves the row as it was.
    const text = packValue(value);
    this.save(id, text);
    this.keepRead(id, value, text);
    return this;
  }

  delete(id: string): boolean {
    // Without this, the `save` of the kept object could insert the deleted row again.
    this.database.read.delete(this.keyOf(id));
    return this.database.run(`DELETE FROM ${this.table} WHERE id = ? AND owner = ?`, id, this.owner).changes > 0;
  }

  /**
   * Goes through `delete`, so that the kept objects are forgotten too.
   */
  clear(): void {
    for (const id of this.keys()) this.delete(id);
  }

  /** Deletes all rows but the newest `count`. */
  keepNewest(count: number): void {
    // With positions 1, 2, 3 and 5 and a `count` of 2, this finds 2, so 1 and 2 are deleted. With
    // no more than `count` rows it finds nothing, and a comparison with NULL deletes nothing.
    const newest = `SELECT position FROM ${this.table} WHERE owner = ? ORDER BY position DESC LIMIT 1 OFFSET ?`;
    const sql = `DELETE FROM ${this.table} WHERE owner = ? AND position <= (${newest})`;
    this.database.run(sql, this.owner, this.owner, count);
  }

  keys(): string[] {
    const rows = this.database.all<Row>(`SELECT id FROM ${this.table} WHERE owner = ? ORDER BY position`, this.owner);
    return rows.map(({ id }) => id);
  }

  values(): Value[] {
    return this.find('TRUE ORDER BY position');
  }

  entries(): [id: string, value: Value][] {
    return this.rows('TRUE ORDER BY position').map((row) => [row.id, this.open(row)]);
  }

  /**
   * Walks over an array that is read beforehand, so changes during the loop don't affect it.
   */
  [Symbol.iterator](): Iterator<[id: string, value: Value]> {
    return this.entries()[Symbol.iterator]();
  }

  /**
   * Returns the records that match an SQL condition on the table's columns. Never put external input into `condition`:
   * pass it in `values`.
   */
  find(condition: string, ...values: unknown[]): Value[] {
    return this.rows(condition, ...values).map((row) => this.open(row));
  }

  count(condition: string, ...values: unknown[]): number {
    // `condition` follows an AND, so an OR in it needs parentheses, or rows of other owners match.
    const sql = `SELECT count(*) AS count FROM ${this.table} WHERE owner = ? AND ${condition}`;
    return this.database.first<{ count: number }>(sql, this.owner, ...values)?.count ?? 0;
  }

  /** Returns only the given columns, without reading the whole values. */
  select<Columns>(columns: string, condition: string, ...values: unknown[]): Columns[] {
    return this.database.all(
      `SELECT ${columns} FROM ${this.table} WHERE owner = ? AND ${condition}`,
      this.owner,
      ...values,
    );
  }

  private rows(condition: string, ...values: unknown[]): Row[] {
    return this.select('id, value', condition, ...values);
  }

  private open({ id, value: text }: Row): Value {
    // The kept object comes before the row's text, which may lack edits made in place.
    const known = this.database.read.get(this.keyOf(id));
    if (known) return known.value as Value;
    const value = unpackValue(text) as Value;
    this.keepRead(id, value, text);
    return value;
  }

  private keepRead(id: string, value: Value, text: string): void {
    // Outside a change, each read parses a new object, and edits to it are lost.
    if (!this.database.isInChange || tableOf(this.table).isSetWhole) return;
    this.database.read.set(this.keyOf(id), { value, text, save: (changed) => this.save(id, changed) });
  }

  private save(id: string, text: string): void {
    // A replaced row keeps its position, as a replaced key does in a `Map`.
    this.database.run(
      `INSERT INTO ${this.table} (owner, id, value) VALUES (?, ?, ?) ON CONFLICT (id, owner) DO UPDATE SET value = excluded.value`,
      this.owner,
      id,
      text,
    );
  }

  /**
   * Includes the table and the owner, because all maps of a database share `read`.
   */
  private keyOf(id: string): string {
    return `${this.table} ${this.owner} ${id}`;
  }
}

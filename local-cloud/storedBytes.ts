import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** The content of a file. In the data file stands only its id; the bytes lie in a file of their own beside it. */
export class StoredBytes {
  constructor(
    readonly id: string,
    readonly size: number,
    private readonly source: { content: Buffer } | { folder: string },
  ) {}

  read(): Buffer {
    return 'content' in this.source ? this.source.content : readFileSync(join(this.source.folder, this.id));
  }

  /** The same bytes, once they lie in the folder. */
  movedTo(folder: string): StoredBytes {
    if (!('content' in this.source)) return this;
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(join(folder, this.id), this.source.content, { mode: 0o600, flush: true });
    return new StoredBytes(this.id, this.size, { folder });
  }
}

/** Deletes the files that nothing names any more. */
export function sweepStoredBytes(folder: string, wanted: ReadonlySet<string>): void {
  let names: string[];
  try {
    names = readdirSync(folder);
  } catch {
    return; // No file was ever stored.
  }
  for (const name of names) if (!wanted.has(name)) rmSync(join(folder, name), { force: true });
}

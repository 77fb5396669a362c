import { fieldsOf } from '../../../common/jsonObject';
import { cloudNow } from '../../foundation/api/cloudClock';
import { createRecordStore } from '../../foundation/device/createRecordStore';
import { nowIso } from '../../foundation/ids';
import { compareTexts } from '../../foundation/text/compareTexts';

interface CommandStoreOptions<Command> {
  database: string;
  /** The error message if the browser has no IndexedDB. */
  unavailable: string;
  /** Returns null for a record that can no longer be read. */
  parse: (value: unknown) => Command | null;
  /** Thrown if the account changes while its commands are being removed. */
  ScopeChangedError: new () => Error;
}

let lastTime = 0;

/** Returns a unique time for a new command, because commands are sorted by it. */
export function newCommandTime(): string {
  lastTime = Math.max(cloudNow(), lastTime + 1);
  return nowIso(lastTime);
}

/** Stores commands so that they survive a restart, separately for each account (scope). */
export function createCommandStore<Command extends { createdAt: string }>(options: CommandStoreOptions<Command>) {
  const { database, unavailable, parse, ScopeChangedError } = options;
  const records = createRecordStore({
    database,
    store: 'commands',
    indexes: { scope: 'scope' },
    unavailable,
    // The sync reads it every half minute.
    staysOpen: true,
  });

  /** Deletes nothing if the account changes in the meantime. */
  async function removeWhere(
    scope: string,
    isCurrent: () => boolean,
    isUnwanted: (command: Record<string, unknown>) => boolean,
  ): Promise<void> {
    const assertCurrent = () => {
      if (!isCurrent()) throw new ScopeChangedError();
    };
    assertCurrent();
    await records.write(async (commands) => {
      const stored = await commands.index('scope').getAll(scope);
      for (const command of stored.map(fieldsOf)) {
        assertCurrent();
        if (isUnwanted(command)) await commands.delete(String(command.id));
      }
      assertCurrent();
    });
    assertCurrent();
  }

  return {
    write: records.write,

    /** Resolves to null if the command was removed since it was listed, for example because the user took it back. */
    find: async (id: string): Promise<Command | null> => parse(await records.read((commands) => commands.get(id))),

    /** Oldest first. Deletes records that can no longer be read, so that they aren't checked again every time. */
    async list(scope: string): Promise<Command[]> {
      const stored = await records.read((commands) => commands.index('scope').getAll(scope));
      const unreadable = stored.filter((value) => !parse(value)).map((value) => fieldsOf(value).id);
      const ids = unreadable.filter((id) => typeof id === 'string');
      if (ids.length > 0) {
        await records.write(async (commands) => {
          for (const id of ids) await commands.delete(id);
        });
      }
      return stored
        .map(parse)
        .filter((command) => command !== null)
        .sort((a, b) => compareTexts(a.createdAt, b.createdAt));
    },

    remove: (id: string): Promise<void> => records.write((commands) => commands.delete(id)),

    async removeConversations(scope: string, ids: readonly string[], isCurrent = () => true): Promise<void> {
      if (ids.length === 0) return;
      await removeWhere(scope, isCurrent, ({ conversationId }) => ids.includes(conversationId as string));
    },

    removeScope: (scope: string, isCurrent = () => true): Promise<void> => removeWhere(scope, isCurrent, () => true),
  };
}

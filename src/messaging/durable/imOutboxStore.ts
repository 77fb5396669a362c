import { createRecordStore } from '../../foundation/createRecordStore';
import { fieldsOf } from '../../foundation/jsonObject';
import { type ImOutboxCommand, parseImOutboxCommand } from './imOutboxCommand';
import { listScopeRecords } from './listScopeRecords';

const records = createRecordStore({
  database: 'quorvanel-im-outbox',
  store: 'commands',
  indexes: { scope: 'scope' },
  unavailable: 'Durable message outbox is unavailable.',
});

export class ImOutboxScopeChangedError extends Error {
  override readonly name = 'ImOutboxScopeChangedError';

  constructor() {
    super('Messages outbox cleanup lost its account scope.');
  }
}

/** What was written but not yet taken by the cloud. It outlives restarts, sign-outs and changes of the account. */
export const imOutboxStore = {
  /** Oldest first. What can't be read any more is deleted. */
  list: (scope: string): Promise<ImOutboxCommand[]> => listScopeRecords(records, scope, parseImOutboxCommand),

  async put(command: ImOutboxCommand): Promise<void> {
    if (command.blockedReason !== null) throw new Error('New Messages outbox commands must start unblocked.');
    await records.write((commands) => commands.add(command));
  },

  markBlocked(id: string, reason: 'membership_revision'): Promise<ImOutboxCommand> {
    return records.write(async (commands) => {
      const command = parseImOutboxCommand(await commands.get(id));
      if (!command) throw new Error('Messages outbox command is unavailable.');
      if (command.membershipRevision === null) throw new Error('Only Group commands can be membership-blocked.');
      if (command.blockedReason === reason) return command;
      if (command.blockedReason) throw new Error('Messages outbox command is already blocked for another reason.');
      const blocked = { ...command, blockedReason: reason };
      await commands.put(blocked);
      return blocked;
    });
  },

  /** Both or neither: the message is never sent twice, and never lost. */
  async replaceBlocked(oldId: string, replacement: ImOutboxCommand): Promise<void> {
    if (replacement.blockedReason !== null || replacement.membershipRevision === null) {
      throw new Error('Replacement Group command must carry a fresh unblocked revision.');
    }
    await records.write(async (commands) => {
      const blocked = parseImOutboxCommand(await commands.get(oldId));
      if (!blocked?.blockedReason) throw new Error('Messages outbox command is not membership-blocked.');
      if (!isFresh(blocked, replacement)) {
        throw new Error('Replacement Group command does not establish a fresh identity and revision.');
      }
      await commands.add(replacement);
      await commands.delete(oldId);
    });
  },

  remove: (id: string): Promise<void> => records.write((commands) => commands.delete(id)),

  /** Deletes nothing when the account changes meanwhile. */
  async removeConversations(scope: string, ids: readonly string[], isCurrent: () => boolean): Promise<void> {
    if (ids.length === 0) return;
    const assertCurrent = () => {
      if (!isCurrent()) throw new ImOutboxScopeChangedError();
    };
    assertCurrent();
    await records.write(async (commands) => {
      assertCurrent();
      for (let cursor = await commands.index('scope').openCursor(scope); cursor; cursor = await cursor.continue()) {
        assertCurrent();
        const { conversationId } = fieldsOf(cursor.value);
        if (typeof conversationId === 'string' && ids.includes(conversationId)) await cursor.delete();
      }
      assertCurrent();
    });
    assertCurrent();
  },
};

function isFresh(blocked: ImOutboxCommand, replacement: ImOutboxCommand): boolean {
  const { scope, conversationId, localId } = replacement;
  const isSamePlace = scope === blocked.scope && conversationId === blocked.conversationId;
  const renewed = ['id', 'localId', 'clientMessageId', 'idempotencyKey', 'membershipRevision'] as const;
  return (
    isSamePlace &&
    replacement.id === `${scope}|${localId}` &&
    renewed.every((field) => replacement[field] !== blocked[field])
  );
}

/*
 * Keeps unsent messages in a durable store and guards how they become blocked and unblocked. A
 * command enters unblocked, can be marked when its Group's members have changed, and is then
 * swapped for a renewed one. Marking and swapping read the record inside the same `write` callback
 * that changes it, so they judge what is stored, not the caller's copy.
 */
import { createCommandStore } from './createCommandStore';
import { type ImOutboxCommand, parseImOutboxCommand } from './imOutboxCommand';

export class ImOutboxScopeChangedError extends Error {
  override readonly name = 'ImOutboxScopeChangedError';

  constructor() {
    super('Messages outbox cleanup lost its account scope.');
  }
}

/**
 * `removeScope` isn't taken over, so this store offers no call that drops all messages of an
 * account.
 */
const { write, find, list, remove, removeConversations } = createCommandStore({
  database: 'quorvanel-im-outbox',
  unavailable: 'Durable message outbox is unavailable.',
  parse: parseImOutboxCommand,
  ScopeChangedError: ImOutboxScopeChangedError,
});

/** Outbox: messages that the cloud hasn't stored yet. They survive restarts, sign-outs and changes of the account. */
export const imOutboxStore = {
  find,
  list,
  remove,
  removeConversations,

  async put(command: ImOutboxCommand): Promise<void> {
    if (command.blockedReason !== null) throw new Error('New Messages outbox commands must start unblocked.');
    // `add` fails on an existing key where `put` would overwrite it, so a message already stored
    // under this id stays intact.
    await write((commands) => commands.add(command));
  },

  markBlocked(id: string, reason: 'membership_revision'): Promise<ImOutboxCommand> {
    return write(async (commands) => {
      const command = parseImOutboxCommand(await commands.get(id));
      if (!command) throw new Error('Messages outbox command is unavailable.');
      if (command.membershipRevision === null) throw new Error('Only Group commands can be membership-blocked.');
      // Marking twice is harmless: the second call returns the stored command without writing.
      if (command.blockedReason === reason) return command;
      if (command.blockedReason) throw new Error('Messages outbox command is already blocked for another reason.');
      const blocked = { ...command, blockedReason: reason };
      await commands.put(blocked);
      return blocked;
    });
  },

  /** Atomic: replaces the message in one transaction, so that it is never sent twice and never lost. */
  async replaceBlocked(oldId: string, replacement: ImOutboxCommand): Promise<void> {
    if (replacement.blockedReason !== null || replacement.membershipRevision === null) {
      throw new Error('Replacement Group command must carry a fresh unblocked revision.');
    }
    await write(async (commands) => {
      const blocked = parseImOutboxCommand(await commands.get(oldId));
      // A missing or unreadable record fails here too, not just an unblocked one.
      if (!blocked?.blockedReason) throw new Error('Messages outbox command is not membership-blocked.');
      if (!isFresh(blocked, replacement)) {
        throw new Error('Replacement Group command does not establish a fresh identity and revision.');
      }
      // If the new id is already taken, `add` rejects and the delete isn't reached.
      await commands.add(replacement);
      await commands.delete(oldId);
    });
  },
};

/**
 * If "a|1" is blocked, a replacement with scope "a" and `localId` "2" must have the id "a|2".
 * Revisions are only compared for being different, not for which is newer.
 */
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

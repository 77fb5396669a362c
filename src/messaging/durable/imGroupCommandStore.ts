import { createRecordStore } from '../../foundation/createRecordStore';
import { fieldsOf } from '../../foundation/jsonObject';
import {
  type ImGroupAddCommand,
  type ImGroupCommand,
  type ImGroupCreateCommand,
  parseImGroupCommand,
} from './imGroupCommand';
import { listScopeRecords } from './listScopeRecords';

const records = createRecordStore({
  database: 'quorvanel-im-group-commands',
  store: 'commands',
  indexes: { scope: 'scope' },
  unavailable: 'Durable Group command storage is unavailable.',
});

export class ImGroupCommandScopeChangedError extends Error {
  override readonly name = 'ImGroupCommandScopeChangedError';

  constructor() {
    super('Group command cleanup lost its account scope.');
  }
}

/** What the user wants of Groups. The same wish has the same id, so that repeating it finds the command that is there. */
export const imGroupCommandStore = {
  /** Answers the command that is stored under this id already, or else this one. */
  ensure<Command extends ImGroupCommand>(command: Command): Promise<Command> {
    return records.write(async (commands) => {
      const known = parseImGroupCommand(await commands.get(command.id));
      if (known) return known as Command;
      await commands.put(command);
      return command;
    });
  },

  list: (scope: string): Promise<ImGroupCommand[]> => listScopeRecords(records, scope, parseImGroupCommand),

  freezeCreateActorRefs(id: string, memberActorRefs: string[]): Promise<ImGroupCreateCommand> {
    return records.write(async (commands) => {
      const command = parseImGroupCommand(await commands.get(id));
      if (command?.kind !== 'create') throw new Error('Durable Group create command is unavailable.');
      if (command.memberActorRefs) return command;
      if (memberActorRefs.length !== command.memberHandles.length || memberActorRefs.includes('')) {
        throw new Error('Resolved Group create actor references do not match the command.');
      }
      const frozen = { ...command, memberActorRefs };
      await commands.put(frozen);
      return frozen;
    });
  },

  freezeMemberActorRef(id: string, actorRef: string): Promise<ImGroupAddCommand> {
    return records.write(async (commands) => {
      const command = parseImGroupCommand(await commands.get(id));
      if (command?.kind !== 'member.add') throw new Error('Durable Group member command is unavailable.');
      if (command.actorRef) return command;
      if (!actorRef) throw new Error('Resolved Group member actor reference is empty.');
      const frozen = { ...command, actorRef };
      await commands.put(frozen);
      return frozen;
    });
  },

  remove: (id: string): Promise<void> => records.write((commands) => commands.delete(id)),

  async removeConversations(scope: string, ids: readonly string[], isCurrent = () => true): Promise<void> {
    if (ids.length === 0) return;
    await removeWhere(scope, isCurrent, ({ conversationId }) => ids.includes(String(conversationId)));
  },

  removeScope: (scope: string, isCurrent = () => true): Promise<void> => removeWhere(scope, isCurrent, () => true),
};

function removeWhere(
  scope: string,
  isCurrent: () => boolean,
  isUnwanted: (command: Record<string, unknown>) => boolean,
): Promise<void> {
  const assertCurrent = () => {
    if (!isCurrent()) throw new ImGroupCommandScopeChangedError();
  };
  return records.write(async (commands) => {
    const stored = await commands.index('scope').getAll(scope);
    assertCurrent();
    for (const command of stored.map(fieldsOf)) {
      if (isUnwanted(command)) await commands.delete(String(command.id));
    }
    assertCurrent();
  });
}

import { createImCommandId } from '../client/imRequests';
import { settleImFailure } from '../durable/classifyImFailure';
import { newCommandTime } from '../durable/createCommandStore';
import type { ImGroupCommand } from '../durable/imGroupCommand';
import { imGroupCommandStore } from '../durable/imGroupCommandStore';
import { deterministicImCommandId } from '../durable/imText';
import { captureImScope, type ImScope, isCurrentScope, reportSyncFailure } from '../imRuntime';
import type { GetIm, SetIm } from '../imState';

/** Single flight: the commands being carried out, so that a second click joins the first. */
const running = new Map<string, Promise<unknown>>();

export function forgetGroupCommands(): void {
  running.clear();
}

type Fields<Command extends ImGroupCommand> = Omit<Command, 'id' | 'scope' | 'idempotencyKey' | 'createdAt'>;

/**
 * Stores a change to a Group, then carries it out. A retry with the same `identity` finds the stored command and uses
 * its idempotency key and its people again.
 */
export async function runGroupCommand<Command extends ImGroupCommand, Result>(
  { get, set }: { get: GetIm; set: SetIm },
  fields: Fields<Command>,
  identity: unknown[],
  carryOut: (command: Command, scope: ImScope) => Promise<Result>,
  failed: Result,
): Promise<Result> {
  const scope = captureImScope(get());
  if (!scope) return failed;
  const id = await deterministicImCommandId(scope.session.scope, fields.kind, identity);
  const known = running.get(id);
  if (known) return known as Promise<Result>;

  const run = async () => {
    let command: Command;
    try {
      const origin = {
        id,
        scope: scope.session.scope,
        idempotencyKey: createImCommandId(),
        createdAt: newCommandTime(),
      };
      command = await imGroupCommandStore.ensure({ ...fields, ...origin } as unknown as Command);
    } catch {
      reportSyncFailure(get, set, scope, 'GROUP_OUTBOX_UNAVAILABLE');
      return failed;
    }
    if (command.kind !== fields.kind || !isCurrentScope(scope, get())) return failed;
    return carryOut(command, scope);
  };
  const result = run().finally(() => {
    if (running.get(id) === result) running.delete(id);
  });
  running.set(id, result);
  return result;
}

export async function removeGroupCommand(get: GetIm, set: SetIm, scope: ImScope, id: string): Promise<void> {
  try {
    await imGroupCommandStore.remove(id);
  } catch {
    reportSyncFailure(get, set, scope, 'GROUP_OUTBOX_CLEANUP_FAILED');
  }
}

/** Keeps a command that may succeed later, and removes one that the cloud refuses. */
export async function settleGroupCommandFailure(
  get: GetIm,
  set: SetIm,
  scope: ImScope,
  id: string,
  error: { code: string; httpStatus?: number },
): Promise<void> {
  const kind = await settleImFailure(error, () => removeGroupCommand(get, set, scope, id));
  if (kind === 'terminal') reportSyncFailure(get, set, scope, error.code);
}

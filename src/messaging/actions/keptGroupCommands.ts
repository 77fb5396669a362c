import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { imScopeOf } from '../client/imInstallation';
import type { ImGroupCommand } from '../durable/imGroupCommand';
import { imGroupCommandStore } from '../durable/imGroupCommandStore';
import { useImStore } from '../imStore';

/** Finds a command by some of its fields. */
type Wish = { kind: ImGroupCommand['kind'] } & Partial<
  Record<'title' | 'conversationId' | 'handle' | 'actorId', string>
>;

/**
 * Call this after a command has failed. If it is stored to be sent later, shows a toast that says so and can cancel it.
 * Resolves to whether it is stored.
 */
export async function announceKeptCommand(wish: Wish): Promise<boolean> {
  const command = await findCommand(wish);
  if (!command) return false;
  const action = { label: t('common.cancel'), onClick: () => void imGroupCommandStore.remove(command.id) };
  showToast(t('messages.sync.kept_for_later'), 'info', { action });
  return true;
}

/** Cancels a command that is stored to be sent later. */
export async function dropGroupCommand(wish: Wish): Promise<void> {
  const command = await findCommand(wish);
  if (command) await imGroupCommandStore.remove(command.id);
}

async function findCommand(wish: Wish): Promise<ImGroupCommand | undefined> {
  const { ownerId } = useImStore.getState();
  // Needs no session, because there is none while Messages restart. If the storage can't be read, no command was kept.
  const commands = ownerId ? await imGroupCommandStore.list(imScopeOf(ownerId)).catch(() => []) : [];
  const wanted = Object.entries(wish);
  return commands.find((command) => wanted.every(([name, value]) => Reflect.get(command, name) === value));
}

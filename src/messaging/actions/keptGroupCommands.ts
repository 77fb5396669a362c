import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import type { ImGroupCommand } from '../durable/imGroupCommand';
import { imGroupCommandStore } from '../durable/imGroupCommandStore';
import { useImStore } from '../imStore';

/** By some of a command's fields. */
type Wish = { kind: ImGroupCommand['kind'] } & Partial<
  Record<'title' | 'conversationId' | 'handle' | 'actorId', string>
>;

/**
 * For a wish that was not carried out: when it is kept until the cloud can be reached, says so, and that it can still be
 * taken back. Answers whether it is kept.
 */
export async function announceKeptCommand(wish: Wish): Promise<boolean> {
  const command = await findCommand(wish);
  if (!command) return false;
  const action = { label: t('common.cancel'), onClick: () => void imGroupCommandStore.remove(command.id) };
  showToast(t('messages.sync.kept_for_later'), 'info', { action });
  return true;
}

/** Nobody wants it any more. */
export async function dropGroupCommand(wish: Wish): Promise<void> {
  const command = await findCommand(wish);
  if (command) await imGroupCommandStore.remove(command.id);
}

async function findCommand(wish: Wish): Promise<ImGroupCommand | undefined> {
  const scope = useImStore.getState().session?.scope;
  // Where nothing can be stored, nothing is kept either.
  const commands = scope ? await imGroupCommandStore.list(scope).catch(() => []) : [];
  const wanted = Object.entries(wish);
  return commands.find((command) => wanted.every(([name, value]) => Reflect.get(command, name) === value));
}

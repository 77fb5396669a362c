import type { DevToolsSession } from '../devTools';
import type { EditCommand } from '../platform';

const CONTROL = 2;
const SHIFT = 8;
const DELETE_KEY = 46;

/** The keys for each command. The key code of a letter is its character code. */
const KEYS: Record<EditCommand, { key: string; code: string; modifiers: number }> = {
  undo: { key: 'z', code: 'KeyZ', modifiers: CONTROL },
  redo: { key: 'Z', code: 'KeyZ', modifiers: CONTROL | SHIFT },
  cut: { key: 'x', code: 'KeyX', modifiers: CONTROL },
  copy: { key: 'c', code: 'KeyC', modifiers: CONTROL },
  paste: { key: 'v', code: 'KeyV', modifiers: CONTROL },
  delete: { key: 'Delete', code: 'Delete', modifiers: 0 },
  selectAll: { key: 'a', code: 'KeyA', modifiers: CONTROL },
};

/** Sends the keys for a command to the page, because its editors have their own undo, paste and selection. */
export function pressEditKeys(session: DevToolsSession, command: EditCommand): void {
  const keys = KEYS[command];
  const windowsVirtualKeyCode = command === 'delete' ? DELETE_KEY : keys.key.toUpperCase().charCodeAt(0);
  for (const type of ['rawKeyDown', 'keyUp'] as const) {
    session.post('Input.dispatchKeyEvent', { ...keys, type, windowsVirtualKeyCode });
  }
}

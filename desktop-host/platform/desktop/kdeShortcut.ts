import type { GlobalShortcut } from '../platform';
import type { BusClient } from './busClient';

const SERVICE = 'org.kde.kglobalaccel';
/** Key codes of Qt. */
const MODIFIERS = { Meta: 0x10000000, Ctrl: 0x04000000, Alt: 0x08000000, Shift: 0x02000000 };
const WITHOUT_MODIFIERS = 0x01ffffff;
const SPACE = 0x20;
const F1 = 0x01000030;
/**
 * The flag of a shortcut in use. Keys that the user has set in the system settings take precedence over the requested
 * ones.
 */
const IS_PRESENT = 2;

/**
 * Registers a shortcut like KDE's own programs do. Through the portal, KDE 5 assigns no keys and opens the system
 * settings at each start. `keys` is null if another program has them or the user has removed them.
 */
export async function bindKdeShortcut(
  bus: BusClient,
  appName: string,
  { id, description, run }: GlobalShortcut,
): Promise<{ keys: string | null; release(): void }> {
  const action = [appName, id, appName, description];
  const call = <Answer>(method: string, signature: string, ...values: unknown[]) =>
    bus.call<Answer>(SERVICE, '/kglobalaccel', `org.kde.KGlobalAccel.${method}`, signature, [action, ...values]);

  await bus.listen(`${SERVICE}.Component.globalShortcutPressed`, ({ body = [] }) => {
    if (body[0] === appName && body[1] === id) run();
  });
  await call('doRegister', 'as');
  const wanted = [[[MODIFIERS.Ctrl | MODIFIERS.Alt | SPACE, 0, 0, 0]]];
  const [sequence] = await call<[keys: number[]][]>('setShortcutKeys', 'asa(ai)u', wanted, IS_PRESENT);
  const key = sequence?.[0][0];
  return {
    keys: key ? readableKey(key) : null,
    release: () => void call('setInactive', 'as').catch(() => {}), // the desktop may be ending, too
  };
}

function readableKey(key: number): string {
  const names = Object.entries(MODIFIERS).flatMap(([name, bit]) => (key & bit ? [name] : []));
  const code = key & WITHOUT_MODIFIERS;
  const isFunctionKey = code >= F1 && code < F1 + 35;
  const letter = code < 0x1000000 ? String.fromCodePoint(code) : '…';
  return [...names, code === SPACE ? 'Space' : isFunctionKey ? `F${code - F1 + 1}` : letter].join('+');
}

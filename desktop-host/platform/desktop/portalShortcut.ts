import type { ShortcutAnswer } from '../platform';
import { askPortal, PORTAL, PORTAL_PATH } from './askPortal';
import type { BusClient } from './busClient';

/** GNOME also accepts Alt+Space, and then keeps it for itself. */
const WANTED_KEYS = 'CTRL+ALT+space';
const KEY_NAMES: Record<string, string> = { Control: 'Ctrl', Primary: 'Ctrl' };

interface PortalShortcut {
  /** The desktop entry of the app, without its ending. */
  appId: string;
  id: string;
  /** What the desktop calls it when it asks the user. */
  description: string;
  /** The X11 id of the window that the question belongs to. Otherwise it could open behind it. */
  parentId?: number;
  run(): unknown;
}

/** Does this desktop have global shortcuts for programs that ask it? */
export async function hasPortalShortcuts(bus: BusClient): Promise<boolean> {
  const properties = 'org.freedesktop.DBus.Properties.Get';
  return bus.call(PORTAL, PORTAL_PATH, properties, 'ss', ['org.freedesktop.portal.GlobalShortcuts', 'version']).then(
    () => true,
    () => false,
  );
}

/**
 * Asks the desktop for a shortcut, and it asks the user the first time. The connection must be a new one: it gets the name of
 * the app before anything else is asked over it.
 */
export async function bindPortalShortcut(bus: BusClient, shortcut: PortalShortcut): Promise<ShortcutAnswer> {
  const { appId, id, description, parentId, run } = shortcut;
  await bus
    .call(PORTAL, PORTAL_PATH, 'org.freedesktop.host.portal.Registry.Register', 'sa{sv}', [appId, []])
    .catch(() => {}); // older portals know the app by how it was started
  const created = await askPortal(bus, 'GlobalShortcuts.CreateSession', '', [], {
    session_handle_token: ['s', 'quorvanel'],
  });
  // The shortcuts may be those of another desktop that is installed beside this one, such as KDE's under GNOME.
  if (!created) return { keys: null, isRefused: false };
  const session = created.session_handle;
  await bus.listen('org.freedesktop.portal.GlobalShortcuts.Activated', ({ body = [] }) => {
    if (body[0] === session && body[1] === id) run();
  });
  const parent = parentId === undefined ? '' : `x11:${parentId.toString(16)}`;
  const wanted = [
    [
      id,
      [
        ['description', ['s', description]],
        ['preferred_trigger', ['s', WANTED_KEYS]],
      ],
    ],
  ];
  const answer = await askPortal(bus, 'GlobalShortcuts.BindShortcuts', 'oa(sa{sv})s', [session, wanted, parent], {});
  // GNOME says that the user has cancelled also when it has added the shortcut. The list tells the truth.
  const list = await askPortal(bus, 'GlobalShortcuts.ListShortcuts', 'o', [session], {});
  const bound = (list?.shortcuts ?? []) as [id: string, properties: { trigger_description?: string }][];
  const trigger = bound.find(([name]) => name === id)?.[1].trigger_description;
  // Some portals give none without asking anybody.
  return trigger ? { keys: readableKeys(trigger) } : { keys: null, isRefused: answer === null };
}

/** GNOME describes them as "Press <Control><Alt>space", in the user's language; others as "Ctrl+Alt+Space". */
export function readableKeys(trigger: string): string {
  const [, modifiers = '', key = ''] = /((?:<\w+>)+)(\S+)/.exec(trigger) ?? [];
  if (!key) return trigger;
  const names = [...modifiers.matchAll(/\w+/g)].map(([name]) => KEY_NAMES[name] ?? name);
  return [...names, key.charAt(0).toUpperCase() + key.slice(1)].join('+');
}

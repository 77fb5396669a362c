import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import type { ShortcutAnswer } from '../platform';
import { askPortal, PORTAL, PORTAL_PATH } from './askPortal';
import type { BusClient } from './busClient';

/** Not Alt+Space: GNOME accepts it, too, but then uses it itself. */
const WANTED_KEYS = 'CTRL+ALT+space';
/** Timeout for the release of the keys, which a portal may not report. */
const RELEASE_LIMIT_MS = 1_000;
/** Lists the interfaces of GNOME's own portal. */
const GNOME_PORTAL = '/usr/share/xdg-desktop-portal/portals/gnome.portal';
const KEY_NAMES: Record<string, string> = { Control: 'Ctrl', Primary: 'Ctrl' };

interface PortalShortcut {
  /** The name of the app's desktop entry, without its extension. */
  appId: string;
  id: string;
  /** The text for the shortcut when the desktop asks the user to allow it. */
  description: string;
  /**
   * The X11 id of the window that the desktop's question belongs to. Without it, the question could open behind the
   * window.
   */
  parentId?: number;
  /**
   * Called when the keys are released. If an X11 window gets the focus before that, GNOME doesn't report the release to
   * it, so that the window receives the space bar again and again.
   */
  run(): unknown;
}

/** Resolves to whether this desktop has a portal for global shortcuts. */
export async function hasPortalShortcuts(bus: BusClient): Promise<boolean> {
  // Before GNOME 48, the portal of another installed desktop, such as KDE's, would respond but refuse every shortcut.
  const isGnome = process.env.XDG_CURRENT_DESKTOP?.split(':').includes('GNOME');
  if (isGnome && !(await readFile(GNOME_PORTAL, 'utf8').catch(() => '')).includes('GlobalShortcuts')) return false;
  const properties = 'org.freedesktop.DBus.Properties.Get';
  return bus.call(PORTAL, PORTAL_PATH, properties, 'ss', ['org.freedesktop.portal.GlobalShortcuts', 'version']).then(
    () => true,
    () => false,
  );
}

/**
 * Resolves to whether GNOME has stored shortcuts for the app, so that it no longer asks. The portal can't say, and the
 * user may have agreed only after the app had quit.
 */
export function hasStoredShortcuts(appId: string): Promise<boolean> {
  const args = ['get', 'org.gnome.settings-daemon.global-shortcuts', 'applications'];
  return new Promise((resolve) => {
    execFile('gsettings', args, (error, apps) => resolve(!error && apps.includes(`'${appId}'`)));
  });
}

/**
 * Requests a shortcut from the desktop, which asks the user the first time. `bus` must be a new connection, because the
 * app has to register its name on it before any other request.
 */
export async function bindPortalShortcut(bus: BusClient, shortcut: PortalShortcut): Promise<ShortcutAnswer> {
  const { appId, id, description, parentId, run } = shortcut;
  let isIdentified = true;
  await bus
    .call(PORTAL, PORTAL_PATH, 'org.freedesktop.host.portal.Registry.Register', 'sa{sv}', [appId, []])
    .catch((error: Error & { dbusName?: string }) => {
      // Older portals don't have this method, and identify the app by how it was started.
      if (!error.dbusName?.startsWith('org.freedesktop.portal.Error.')) return;
      isIdentified = false;
      console.warn("[platform] The desktop's portal does not accept the app's desktop entry:", error.message);
    });
  const created = await askPortal(bus, 'GlobalShortcuts.CreateSession', '', [], {
    session_handle_token: ['s', 'quorvanel'],
  });
  // The portal may belong to another installed desktop, such as KDE's under GNOME.
  if (!created) return { keys: null, isRefused: false };
  const session = created.session_handle;
  const isOurs = ([activeSession, activeId]: unknown[] = []) => activeSession === session && activeId === id;
  let pressed: NodeJS.Timeout | undefined;
  function handleRelease(): void {
    if (!pressed) return;
    clearTimeout(pressed);
    pressed = undefined;
    run();
  }
  await bus.listen('org.freedesktop.portal.GlobalShortcuts.Activated', ({ body }) => {
    if (isOurs(body)) pressed ??= setTimeout(handleRelease, RELEASE_LIMIT_MS);
  });
  await bus.listen('org.freedesktop.portal.GlobalShortcuts.Deactivated', ({ body }) => {
    if (isOurs(body)) handleRelease();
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
  // GNOME reports that the user has cancelled even if it has added the shortcut. Only the list is reliable.
  const list = await askPortal(bus, 'GlobalShortcuts.ListShortcuts', 'o', [session], {});
  const bound = (list?.shortcuts ?? []) as [id: string, properties: { trigger_description?: string }][];
  const trigger = bound.find(([name]) => name === id)?.[1].trigger_description;
  // Some portals assign no keys without asking the user, which isn't a refusal. GNOME asks only for apps that it knows.
  return trigger ? { keys: readableKeys(trigger) } : { keys: null, isRefused: answer === null && isIdentified };
}

/**
 * Returns the keys in the form "Ctrl+Alt+Space". GNOME describes them as "Press <Control><Alt>space", in the user's
 * language.
 */
export function readableKeys(trigger: string): string {
  const [, modifiers = '', key = ''] = /((?:<\w+>)+)(\S+)/.exec(trigger) ?? [];
  if (!key) return trigger;
  const names = [...modifiers.matchAll(/\w+/g)].map(([name]) => KEY_NAMES[name] ?? name);
  return [...names, key.charAt(0).toUpperCase() + key.slice(1)].join('+');
}

import { readFile } from 'node:fs/promises';
import { reply, type XDisplay } from '../xDisplay';

/** When to look after a change of the scale. In the first seconds, KDE writes the file several times. */
const LOOKS_MS = [2000, 4000, 6000];

/**
 * Repairs the scale of the app on KDE. After the user has changed it, KDE's `xsettingsd` sometimes reads its file while
 * KDE is still writing it, and then offers no settings: the browser and GTK programs use a wrong scale. This makes
 * `xsettingsd` read the file again, with the same signal that KDE sends.
 */
export function restoreKdeSettings(display: XDisplay): void {
  let looks: NodeJS.Timeout[] = [];
  display.onEvent(({ name, wid, atom }) => {
    // KDE also stores the scale here.
    if (name !== 'PropertyNotify' || wid !== display.root || atom !== display.client.atoms.RESOURCE_MANAGER) return;
    for (const look of looks) clearTimeout(look);
    looks = LOOKS_MS.map((ms) => setTimeout(() => rereadIfEmpty(display).catch(() => {}), ms).unref());
  });
}

/** Rejects if no `xsettingsd` is running. */
async function rereadIfEmpty(display: XDisplay): Promise<void> {
  const { client } = display;
  const intern = (name: string) => reply<number>((done) => client.InternAtom(false, name, done));
  const [role, settings] = await Promise.all([intern('_XSETTINGS_S0'), intern('_XSETTINGS_SETTINGS')]);
  const owner = await reply<number>((done) => client.GetSelectionOwner(role, done));
  const [pid, { data }] = await Promise.all([
    display.property(owner, '_NET_WM_PID').then((property) => property.readUInt32LE(0)),
    reply<{ data: Buffer }>((done) => client.GetProperty(0, owner, settings, 0, 0, 3, done)),
  ]);
  // The number of settings follows after eight other bytes.
  if (data.readUInt32LE(8) > 0) return;
  // In a container, the id may belong to another program, which the signal would end.
  const program = await readFile(`/proc/${pid}/comm`, 'utf8');
  if (program.trim() === 'xsettingsd') process.kill(pid, 'SIGHUP');
}

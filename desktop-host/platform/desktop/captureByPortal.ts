import { readFile, rm } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { Rectangle } from '../platform';
import { ScreenRefusedError } from '../screenRefusedError';
import { askPortal } from './askPortal';
import type { BusClient } from './busClient';
import { cropPicture, decodePng, type Picture } from './png';

/** Time to read the desktop's question. Some portals take the call and never answer, and no other capture could begin. */
const ANSWER_LIMIT_MS = 120_000;

/** A part of the screen, from the desktop's portal. The user may have to allow it. */
export async function captureByPortal(bus: BusClient, area: Rectangle, screenWidth: number): Promise<Picture> {
  const answer = await askPortal(
    bus,
    'Screenshot.Screenshot',
    's',
    [''],
    { interactive: ['b', false] },
    ANSWER_LIMIT_MS,
  );
  if (typeof answer?.uri !== 'string') {
    if (await forgetRefusal(bus)) throw new ScreenRefusedError('The desktop allows no picture of the screen');
    throw new Error('The desktop gives no picture of the screen');
  }
  const file = fileURLToPath(answer.uri);
  const content = await readFile(file);
  await rm(file, { force: true }); // made for us alone, and nothing to leave lying about when it can't be read
  const screen = decodePng(content);
  const scale = screen.width / screenWidth;
  const [x, y, width, height] = [area.x, area.y, area.width, area.height].map((side) => Math.round(side * scale));
  return cropPicture(screen, { x, y, width, height } as Rectangle);
}

/**
 * GNOME asks once, and keeps a "no" for ever. Its settings have no place to take that back for a program that comes in no
 * sandbox. The next picture is again one that the user has asked for, so the question may come again as well. Answers whether
 * there was a "no".
 */
async function forgetRefusal(bus: BusClient): Promise<boolean> {
  const store = 'org.freedesktop.impl.portal.PermissionStore';
  const path = `/${store.replaceAll('.', '/')}`;
  const entry = ['screenshot', 'screenshot', '']; // programs without a sandbox share the empty name
  try {
    const permissions = await bus.call<string[]>(store, path, `${store}.GetPermission`, 'sss', entry);
    if (!permissions.includes('no')) return false;
    await bus.call(store, path, `${store}.DeletePermission`, 'sss', entry);
    return true;
  } catch {
    return false; // nothing is kept, or nowhere
  }
}

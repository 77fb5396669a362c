import { readFile, rm } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { Rectangle } from '../platform';
import { ScreenRefusedError } from '../screenRefusedError';
import { askPortal } from './askPortal';
import type { BusClient } from './busClient';
import { cropPicture, decodePng, type Picture } from './png';

/**
 * Timeout, long enough to read the desktop's question. Some portals never respond, which would block all later
 * captures.
 */
const ANSWER_LIMIT_MS = 120_000;

/**
 * Captures a part of the screen through the desktop's portal. The user may have to allow it. The image is decoded after
 * `mayBlock`, because that blocks the process for a moment.
 */
export async function captureByPortal(
  bus: BusClient,
  area: Rectangle,
  screenWidth: number,
  mayBlock: Promise<unknown> = Promise.resolve(),
): Promise<Picture> {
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
  await rm(file, { force: true }); // only this app uses the file; deleted even if it can't be decoded
  await mayBlock;
  const screen = decodePng(content);
  const scale = screen.width / screenWidth;
  const [x, y, width, height] = [area.x, area.y, area.width, area.height].map((side) => Math.round(side * scale));
  return cropPicture(screen, { x, y, width, height } as Rectangle);
}

/**
 * Deletes the user's refusal, so that the desktop asks again for the next screenshot, which the user requests, too.
 * GNOME asks only once and stores a refusal forever. It has no setting to change this for programs without a sandbox.
 * Resolves to whether there was a refusal.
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
    return false; // nothing is stored, or there is no store
  }
}

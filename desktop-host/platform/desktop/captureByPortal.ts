import { readFile, rm } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { Rectangle } from '../platform';
import { askPortal } from './askPortal';
import type { BusClient } from './busClient';
import { cropPicture, decodePng, type Picture } from './png';

/** A part of the screen, from the desktop's portal. The user may have to allow it. */
export async function captureByPortal(bus: BusClient, area: Rectangle, screenWidth: number): Promise<Picture> {
  const answer = await askPortal(bus, 'Screenshot.Screenshot', 's', [''], { interactive: ['b', false] });
  if (typeof answer?.uri !== 'string') throw new Error('The desktop allows no picture of the screen');
  const file = fileURLToPath(answer.uri);
  const screen = decodePng(await readFile(file));
  await rm(file, { force: true }); // made for us alone
  const scale = screen.width / screenWidth;
  const [x, y, width, height] = [area.x, area.y, area.width, area.height].map((side) => Math.round(side * scale));
  return cropPicture(screen, { x, y, width, height } as Rectangle);
}

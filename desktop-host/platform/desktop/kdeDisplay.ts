import type { ScreenPoint } from '../platform';
import type { BusClient } from './busClient';

/** Resolves to the middle of the display with the mouse, or null if KDE doesn't report which one that is. */
export async function findKdeDisplay(bus: BusClient): Promise<ScreenPoint | null> {
  const ask = (method: string) => bus.call<string>('org.kde.KWin', '/KWin', `org.kde.KWin.${method}`, '', []);
  const answers = Promise.all([ask('activeOutputName'), ask('supportInformation')]);
  const [name, report] = await answers.catch(() => ['', '']);
  const display = report.split('\nName: ').find((part) => part.startsWith(`${name}\n`)) ?? '';
  const area = /^Geometry: (-?\d+),(-?\d+),(\d+)x(\d+)$/m.exec(display);
  if (!area) return null;
  const [x = 0, y = 0, width = 0, height = 0] = area.slice(1).map(Number);
  return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
}

import { HeadlessWindowSystem } from '../headlessWindowSystem';
import type { Display, GlobalShortcut, ScreenPoint, ShortcutAnswer } from '../platform';
import type { Desktop } from './desktop';
import { decodePng, encodePng, type Picture } from './png';

/** Simulates a desktop that has only the app's own windows, so that tests can use every feature. */
export class HeadlessDesktop implements Desktop {
  readonly windows = new HeadlessWindowSystem();

  async asksForShortcuts(): Promise<boolean> {
    return false;
  }

  async registerShortcut({ run }: GlobalShortcut): Promise<ShortcutAnswer> {
    this.windows.onAltSpace = run;
    return { keys: 'Alt+Space' };
  }

  unregisterShortcuts(): void {
    this.windows.onAltSpace = () => {};
  }

  async announceProgram(): Promise<Record<string, string>> {
    return {};
  }

  async copyFile(): Promise<boolean> {
    return false;
  }

  async pointer(): Promise<ScreenPoint> {
    return { x: 0, y: 0 };
  }

  activePoint(): Promise<ScreenPoint> {
    return this.pointer();
  }

  async primaryCorner(): Promise<null> {
    return null;
  }

  async idleMs(): Promise<number> {
    return 0;
  }

  async capture({ bounds }: Display): Promise<Buffer> {
    const { width, height } = bounds;
    const screen: Picture = { width, height, pixels: Buffer.alloc(width * height * 4) };
    for (const window of this.windows.shownWindows) {
      if (window.isFaded) continue;
      const { data } = await window.session.send('Page.captureScreenshot', { format: 'png' });
      paste(decodePng(Buffer.from(data, 'base64')), screen, window.bounds.x - bounds.x, window.bounds.y - bounds.y);
    }
    return encodePng(screen);
  }

  async canShowTransparency(): Promise<boolean> {
    return true;
  }
}

function paste(picture: Picture, onto: Picture, left: number, top: number): void {
  const start = Math.max(0, -left);
  const end = Math.min(picture.width, onto.width - left);
  for (let y = Math.max(0, -top); y < Math.min(picture.height, onto.height - top); y++) {
    const from = y * picture.width;
    picture.pixels.copy(onto.pixels, ((y + top) * onto.width + left + start) * 4, (from + start) * 4, (from + end) * 4);
  }
}

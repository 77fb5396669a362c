import type { Protocol } from 'devtools-protocol';
import type { Desktop } from './desktop/desktop';
import type { DevToolsSession } from './devTools';
import { Emitter } from './emitter';
import type { Display, PlatformScreen, Rectangle, ScreenPoint } from './platform';

/**
 * When to ask the browser after a change of the displays. It may not know the new ones before a second has passed, and
 * the desktop moves its panels later still.
 */
const LOOKS_MS = [0, 300, 1000, 3000];

export class ScreenMirror extends Emitter<{ changed: [] }> implements PlatformScreen {
  displays: readonly Display[] = [];
  #browser: DevToolsSession | null = null;
  #looks: NodeJS.Timeout[] = [];

  constructor(private readonly desktop: Desktop) {
    super();
  }

  /** Returns whether the area is exactly that of a display. */
  isDisplay({ x, y, width, height }: Partial<Rectangle>): boolean {
    return this.displays.some(
      ({ bounds }) => bounds.x === x && bounds.y === y && bounds.width === width && bounds.height === height,
    );
  }

  pointer(): Promise<ScreenPoint> {
    return this.desktop.pointer();
  }

  activePoint(): Promise<ScreenPoint> {
    return this.displays.length > 1 ? this.desktop.activePoint() : this.pointer();
  }

  idleMs(): Promise<number> {
    return this.desktop.idleMs();
  }

  capture(display: Display): Promise<Buffer> {
    return this.desktop.capture(display);
  }

  canShowTransparency(): Promise<boolean> {
    return this.desktop.canShowTransparency();
  }

  /** Call this at each launch of the browser. Resolves once the displays are known. */
  follow(browser: DevToolsSession): Promise<void> {
    this.#browser = browser;
    return this.#look();
  }

  /** Call this when the displays or their work areas may have changed. */
  handleChange(): void {
    for (const look of this.#looks) clearTimeout(look);
    // Fails if the browser is exiting.
    this.#looks = LOOKS_MS.map((ms) => setTimeout(() => this.#look().catch(() => {}), ms).unref());
  }

  async #look(): Promise<void> {
    if (!this.#browser) return;
    const [{ screenInfos }, corner] = await Promise.all([
      this.#browser.send('Emulation.getScreenInfos'),
      this.desktop.primaryCorner(),
    ]);
    const isInChange = screenInfos.some(({ width }) => width === 0);
    if (isInChange && this.displays.length > 0) return;
    const primary = findPrimary(screenInfos, corner);
    const previous = JSON.stringify(this.displays);
    this.displays = screenInfos
      .toSorted((a, b) => Number(b === primary) - Number(a === primary))
      .map((info) => ({
        id: info.id,
        bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
        workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
        scaleFactor: info.devicePixelRatio,
      }));
    // Before the event, because its listeners place windows.
    this.desktop.windows.scaleFactor = this.displays[0]?.scaleFactor ?? 1;
    if (previous !== '[]' && previous !== JSON.stringify(this.displays)) this.emit('changed');
  }
}

/** The browser itself doesn't notice if only the primary display changes. `corner` is in physical pixels. */
function findPrimary(displays: Protocol.Emulation.ScreenInfo[], corner: ScreenPoint | null) {
  const isAtCorner = ({ left, top, devicePixelRatio: scale }: Protocol.Emulation.ScreenInfo) =>
    corner !== null && Math.hypot(left * scale - corner.x, top * scale - corner.y) < 2;
  return displays.find(isAtCorner) ?? displays.find(({ isPrimary }) => isPrimary);
}

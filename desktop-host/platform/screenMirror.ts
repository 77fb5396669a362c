import type { Desktop } from './desktop/desktop';
import type { DevToolsSession } from './devTools';
import { Emitter } from './emitter';
import type { Display, PlatformScreen, Rectangle, ScreenPoint } from './platform';

export class ScreenMirror extends Emitter<{ changed: [] }> implements PlatformScreen {
  displays: readonly Display[] = [];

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

  idleMs(): Promise<number> {
    return this.desktop.idleMs();
  }

  capture(display: Display): Promise<Buffer> {
    return this.desktop.capture(display);
  }

  canShowTransparency(): Promise<boolean> {
    return this.desktop.canShowTransparency();
  }

  async refresh(browser: DevToolsSession): Promise<void> {
    const { screenInfos } = await browser.send('Emulation.getScreenInfos');
    const previous = JSON.stringify(this.displays);
    this.displays = screenInfos
      .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
      .map((info) => ({
        id: info.id,
        bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
        workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
        scaleFactor: info.devicePixelRatio,
      }));
    if (previous !== '[]' && previous !== JSON.stringify(this.displays)) this.emit('changed');
  }
}

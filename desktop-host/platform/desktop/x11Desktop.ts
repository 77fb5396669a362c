import type { Display, ScreenPoint } from '../platform';
import { X11WindowSystem } from '../x11WindowSystem';
import { scaled, XDisplay } from '../xDisplay';
import type { BusClient } from './busClient';
import { captureByPortal } from './captureByPortal';
import type { Desktop } from './desktop';
import { KeyGrabs } from './keyGrabs';
import { encodePng } from './png';

/** Owns the app's one connection to the X server. */
export class X11Desktop implements Desktop {
  readonly windows: X11WindowSystem;
  #connected: { display: XDisplay; keyGrabs: KeyGrabs } | null = null;

  constructor(
    windowClass: string,
    private readonly bus: BusClient,
  ) {
    this.windows = new X11WindowSystem(windowClass, async () => {
      const display = await XDisplay.connect();
      this.#connected = { display, keyGrabs: new KeyGrabs(display) };
      return display;
    });
  }

  registerShortcut(_keys: 'Alt+Space', run: () => unknown): Promise<boolean> {
    if (process.env.WAYLAND_DISPLAY) {
      console.warn(
        '[platform] Under Wayland, the shortcut works only while the window of an X11 program has the focus',
      );
    }
    return this.#connection.keyGrabs.grabAltSpace(run);
  }

  unregisterShortcuts(): void {
    this.#connected?.keyGrabs.releaseAll();
  }

  async pointer(): Promise<ScreenPoint> {
    const { x, y } = await this.#connection.display.pointer();
    const { scaleFactor } = this.windows;
    return { x: Math.round(x / scaleFactor), y: Math.round(y / scaleFactor) };
  }

  async capture({ bounds, scaleFactor }: Display): Promise<Buffer> {
    const { display } = this.#connection;
    const area = scaled(bounds, scaleFactor);
    try {
      return await encodePng(await display.readPixels(area));
    } catch {
      // Under Wayland, the X server knows only the windows of X11 programs.
      const screen = await display.area(display.root);
      return encodePng(await captureByPortal(this.bus, area, screen?.width ?? area.width));
    }
  }

  canShowTransparency(): Promise<boolean> {
    return this.#connection.display.hasOpacity();
  }

  get #connection() {
    if (!this.#connected) throw new Error('The display is not connected yet');
    return this.#connected;
  }
}

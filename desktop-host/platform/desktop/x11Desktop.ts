import type { Display, ScreenPoint } from '../platform';
import { X11WindowSystem } from '../x11WindowSystem';
import { reply, XDisplay } from '../xDisplay';
import type { Desktop } from './desktop';
import { KeyGrabs } from './keyGrabs';
import { encodePng } from './png';

const ALL_PLANES = 0xffffffff;

/** Owns the app's one connection to the X server. */
export class X11Desktop implements Desktop {
  readonly windows: X11WindowSystem;
  #connected: { display: XDisplay; keyGrabs: KeyGrabs } | null = null;

  constructor(windowClass: string) {
    this.windows = new X11WindowSystem(windowClass, async () => {
      const display = await XDisplay.connect();
      this.#connected = { display, keyGrabs: new KeyGrabs(display) };
      return display;
    });
  }

  registerShortcut(_keys: 'Alt+Space', run: () => void): Promise<boolean> {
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
    const { client, root } = this.#connection.display;
    const [x, y, width, height] = [bounds.x, bounds.y, bounds.width, bounds.height].map((value) =>
      Math.round(value * scaleFactor),
    ) as [number, number, number, number];
    const { data: pixels } = await reply<{ data: Buffer }>((done) =>
      client.GetImage(2, root, x, y, width, height, ALL_PLANES, done),
    );
    return encodePng({ width, height, pixels });
  }

  canShowTransparency(): Promise<boolean> {
    return this.#connection.display.hasOpacity();
  }

  get #connection() {
    if (!this.#connected) throw new Error('The display is not connected yet');
    return this.#connected;
  }
}

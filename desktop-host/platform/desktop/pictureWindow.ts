import { setTimeout } from 'node:timers/promises';
import type { DevToolsSession } from '../devTools';
import type { Rectangle } from '../platform';
import { INPUT_SHAPE, type XDisplay } from '../xDisplay';
import { decodePng } from './png';

const TRUE_COLOUR = 4;
/** Shows every second picture of the usual video, which halves the cost and looks the same at this size. */
const INTERVAL_MS = 60;

/**
 * The browser can't draw windows with transparent parts. So the page's own window is invisible and takes the mouse and
 * the keyboard, and this one above it shows what the page looks like and takes nothing.
 */
export class PictureWindow {
  readonly #id: number;
  readonly #context: number;
  #isShown = false;
  #isMapped = false;
  #bounds: Partial<Rectangle> = {};

  constructor(
    private readonly display: XDisplay,
    private readonly session: DevToolsSession,
  ) {
    const { client, root } = display;
    const [visual] = Object.entries(display.server.screen[0]?.depths[32] ?? {}).find(
      ([, { class: visualClass }]) => visualClass === TRUE_COLOUR,
    ) ?? ['0'];
    const colours = client.AllocID();
    client.CreateColormap(colours, root, Number(visual), 0);
    this.#id = client.AllocID();
    client.CreateWindow(this.#id, root, 0, 0, 1, 1, 0, 32, 1, Number(visual), {
      colormap: colours,
      borderPixel: 0,
      backgroundPixel: 0,
      overrideRedirect: 1,
    });
    this.#context = client.AllocID();
    client.CreateGC(this.#context, this.#id, {});
    display.setShape(this.#id, INPUT_SHAPE, []);
    display.removeShadow(this.#id);
    session.on('Page.screencastFrame', ({ sessionId, data }) => this.#handleFrame(sessionId, data));
  }

  async show(): Promise<void> {
    if (this.#isShown) return;
    this.#isShown = true;
    await this.session.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: 0, g: 0, b: 0, a: 0 } });
    // One at a time, and always the newest: what a page looks like when it comes to rest must not be among those that are
    // left out.
    if (this.#isShown) this.session.post('Page.startScreencast', { maxFramesInFlight: 1, sendLastFrame: true });
  }

  hide(): void {
    this.#isShown = false;
    this.#isMapped = false;
    this.session.post('Page.stopScreencast');
    this.display.withdraw(this.#id);
  }

  setBounds(bounds: Partial<Rectangle>): void {
    const hasNewSize = bounds.width !== this.#bounds.width || bounds.height !== this.#bounds.height;
    this.#bounds = bounds;
    // Otherwise the old picture would jump to the new place before the page has drawn itself for it.
    if (!hasNewSize) this.display.configure(this.#id, bounds);
  }

  restack(place: 'top' | 'bottom'): void {
    this.display.restack(this.#id, place);
  }

  destroy(): void {
    this.display.client.DestroyWindow(this.#id);
  }

  async #handleFrame(sessionId: number, data: string): Promise<void> {
    if (this.#isShown) {
      this.#draw(data);
      // An answer means that the display has drawn it. Pictures that queue up would hold up moves and clicks.
      await Promise.all([this.display.area(this.#id), setTimeout(INTERVAL_MS)]);
    }
    this.session.post('Page.screencastFrameAck', { sessionId });
  }

  /** The colours of the stream are already multiplied by their alpha, as compositors want them. */
  #draw(png: string): void {
    const { width, height, pixels } = decodePng(Buffer.from(png, 'base64'));
    const { client } = this.display;
    // As the window's background, the display can show it again by itself, after whatever has covered it.
    const picture = client.AllocID();
    client.CreatePixmap(picture, this.#id, 32, width, height);
    client.PutImage(2, picture, this.#context, width, height, 0, 0, 0, 32, pixels);
    client.ChangeWindowAttributes(this.#id, { backgroundPixmap: picture });
    client.FreePixmap(picture);
    this.display.configure(this.#id, this.#bounds);
    client.ClearArea(this.#id, 0, 0, 0, 0, 0);
    if (this.#isMapped) return;
    this.#isMapped = true;
    this.display.map(this.#id);
    this.restack('top');
  }
}

import type { DevToolsSession } from '../devTools';
import type { Rectangle } from '../platform';
import { INPUT_SHAPE, type XDisplay } from '../xDisplay';
import { decodePng, type Picture } from './png';

const TRUE_COLOUR = 4;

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
      bitGravity: 1, // keeps the picture in its corner until the next one comes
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
    // Every second picture: 30 a second for animations, and 15 for the usual video.
    if (this.#isShown) this.session.post('Page.startScreencast', { format: 'png', everyNthFrame: 2 });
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
      this.#draw(decodePng(Buffer.from(data, 'base64')));
      // An answer means that the display has drawn it. Pictures that queue up would hold up moves and clicks.
      await this.display.area(this.#id);
    }
    this.session.post('Page.screencastFrameAck', { sessionId });
  }

  #draw({ width, height, pixels }: Picture): void {
    multiplyByAlpha(pixels);
    this.display.configure(this.#id, this.#bounds);
    this.display.client.PutImage(2, this.#id, this.#context, width, height, 0, 0, 0, 32, pixels);
    if (this.#isMapped) return;
    this.#isMapped = true;
    this.display.map(this.#id);
    this.restack('top');
  }
}

/** As compositors want it. */
function multiplyByAlpha(pixels: Buffer): void {
  for (let at = 0; at < pixels.length; at += 4) {
    const alpha = pixels[at + 3] as number;
    if (alpha === 255) continue;
    for (let channel = at; channel < at + 3; channel++) {
      pixels[channel] = ((pixels[channel] as number) * alpha) / 255;
    }
  }
}

import { setTimeout as delay } from 'node:timers/promises';
import type { DevToolsSession } from '../devTools';
import type { Rectangle } from '../platform';
import { INPUT_SHAPE, type XDisplay } from '../xDisplay';
import { isKde } from './isKde';
import { decodePng } from './png';

/** Every second frame of a usual video. This halves the cost and looks the same at this size. */
const INTERVAL_MS = 60;
const SETTLE_MS = 150;
const RETRY_MS = 500;
/** The position of the colour type in the header of a PNG. */
const COLOUR_TYPE_OFFSET = 25;
const COLOUR_WITH_ALPHA = 6;

/**
 * Shows the page of a transparent window, because the browser can't draw such windows. The page's own window is
 * invisible, but gets the mouse and keyboard input. This window is above it, shows its image and ignores all input.
 */
export class PictureWindow {
  readonly #id: number;
  readonly #context: number;
  #isShown = false;
  #isMapped = false;
  #bounds: Partial<Rectangle> = {};
  /** The newest frame, a PNG. */
  #latest: Buffer | null = null;
  /** Set while the page adapts to a new size. */
  #settling: NodeJS.Timeout | undefined;
  /** Set after an empty frame. */
  #retrying: NodeJS.Timeout | undefined;

  constructor(
    private readonly display: XDisplay,
    private readonly session: DevToolsSession,
    private readonly onDraw: () => void,
  ) {
    const { client } = display;
    this.#id = display.createTransparentWindow({ overrideRedirect: !isKde() });
    this.#context = client.AllocID();
    client.CreateGC(this.#context, this.#id, {});
    display.setShape(this.#id, INPUT_SHAPE, []);
    display.removeShadow(this.#id);
    session.on('Page.screencastFrame', ({ sessionId, data }) => this.#handleFrame(sessionId, data));
  }

  async show(): Promise<void> {
    if (this.#isShown) return;
    this.#isShown = true;
    await this.#clearBackground();
    if (this.#isShown) this.#startStream();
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
    if (hasNewSize) this.#settle(SETTLE_MS);
    else if (!this.#settling) this.display.configure(this.#id, bounds);
  }

  raise(): void {
    this.display.raise(this.#id);
  }

  setCovered(isCovered: boolean): void {
    this.display.setOpacity(this.#id, isCovered ? 0 : 1);
  }

  destroy(): void {
    clearTimeout(this.#settling);
    clearTimeout(this.#retrying);
    this.display.client.DestroyWindow(this.#id);
  }

  /** Requests one frame at a time, and always the newest, so that the final state of the page is never skipped. */
  #startStream(): void {
    this.session.post('Page.stopScreencast');
    this.session.post('Page.startScreencast', { maxFramesInFlight: 1, sendLastFrame: true });
  }

  /**
   * Debounce: after a change of size, a page needs several frames until its layout is stable. Until then the old frame
   * stays in its old place, so that nothing jumps.
   */
  #settle(delayMs: number): void {
    clearTimeout(this.#settling);
    this.#settling = setTimeout(() => {
      this.#settling = undefined;
      if (!this.#isShown) return;
      if (this.#latest && this.#hasNewSize(this.#latest)) {
        this.#draw(this.#latest);
        return;
      }
      // The stream sometimes skips the first frame of a new size. A new stream begins with it.
      this.#startStream();
      this.#settle(RETRY_MS);
    }, delayMs);
  }

  /** Returns whether the frame has the new size. Both sizes are rounded on scaled displays. */
  #hasNewSize(png: Buffer): boolean {
    const { width = 0, height = 0 } = this.#bounds;
    return Math.abs(png.readUInt32BE(16) - width) <= 2 && Math.abs(png.readUInt32BE(20) - height) <= 2;
  }

  async #handleFrame(sessionId: number, data: string): Promise<void> {
    const png = Buffer.from(data, 'base64');
    const isOpaque = png[COLOUR_TYPE_OFFSET] !== COLOUR_WITH_ALPHA;
    if (isOpaque) await this.#clearBackground();
    else this.#latest = png;
    if (this.#latest && this.#isShown && !this.#settling) {
      this.#draw(this.#latest);
      // A response means that the display has drawn the frame. Queued frames would delay moves and clicks.
      await Promise.all([this.display.area(this.#id), delay(INTERVAL_MS)]);
    }
    this.session.post('Page.screencastFrameAck', { sessionId });
  }

  /** Makes the page's background transparent. This is undone when any DevTools client disconnects, such as a test. */
  async #clearBackground(): Promise<void> {
    const color = { r: 0, g: 0, b: 0, a: 0 };
    // Fails if the window has closed.
    await this.session.send('Emulation.setDefaultBackgroundColorOverride', { color }).catch(() => {});
  }

  /** Draws a frame. Its colours are already multiplied by their alpha, as compositors expect. */
  #draw(png: Buffer): void {
    const { width, height, pixels } = decodePng(png);
    clearTimeout(this.#retrying);
    if (pixels.every((value) => value === 0)) {
      // On a busy machine, the stream may begin before the page has painted, and then skip its only change.
      this.#retrying = setTimeout(() => this.#isShown && this.#startStream(), RETRY_MS);
    }
    const { client } = this.display;
    // As the window's background, so that the display can repaint it automatically after it was covered.
    const picture = client.AllocID();
    client.CreatePixmap(picture, this.#id, 32, width, height);
    client.PutImage(2, picture, this.#context, width, height, 0, 0, 0, 32, pixels);
    client.ChangeWindowAttributes(this.#id, { backgroundPixmap: picture });
    client.FreePixmap(picture);
    this.display.configure(this.#id, this.#bounds);
    client.ClearArea(this.#id, 0, 0, 0, 0, 0);
    this.onDraw();
    if (this.#isMapped) return;
    this.#isMapped = true;
    if (isKde()) {
      this.display.setFloating(this.#id);
      this.display.setSizeHints(this.#id, { isPlaced: true, minWidth: 1, minHeight: 1 });
    }
    this.display.map(this.#id);
    this.raise();
  }
}

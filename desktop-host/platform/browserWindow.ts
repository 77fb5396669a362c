import type { Protocol } from 'devtools-protocol';
import type { BrowserPage } from './browserPage';
import type { DevToolsSession } from './devTools';
import { Emitter } from './emitter';
import type { AppWindow, Rectangle, WindowEvents, WindowOptions } from './platform';
import type { NativeWindow } from './windowSystem';

type WindowState = NonNullable<Protocol.Browser.Bounds['windowState']>;

/** The two sides of a window, once it exists. */
export interface OpenedWindow {
  browser: DevToolsSession;
  targetId: string;
  windowId: number;
  native: NativeWindow;
}

export class BrowserWindow extends Emitter<WindowEvents> implements AppWindow {
  isDestroyed = false;
  isVisible = false;
  isFocused = false;
  bounds: Rectangle;
  normalBounds: Rectangle;
  #state: WindowState = 'normal';
  #isPlaced: boolean;
  #wasShown = false;
  #setOpened!: (opened: OpenedWindow) => void;
  readonly #opened = new Promise<OpenedWindow>((resolve) => {
    this.#setOpened = resolve;
  });

  constructor(
    readonly page: BrowserPage,
    private readonly options: WindowOptions,
  ) {
    super();
    const { x, y, width, height } = options;
    this.#isPlaced = x !== undefined && y !== undefined;
    this.bounds = { x: x ?? 0, y: y ?? 0, width, height };
    this.normalBounds = this.bounds;
  }

  get isMinimized(): boolean {
    return this.#state === 'minimized';
  }

  get isMaximized(): boolean {
    return this.#state === 'maximized';
  }

  get isFullScreen(): boolean {
    return this.#state === 'fullscreen';
  }

  show(): void {
    const { minWidth = 0, minHeight = 0 } = this.options;
    const first = { isPlaced: this.#isPlaced, isMaximized: this.isMaximized, minWidth, minHeight };
    this.isVisible = true;
    this.#whenOpened(({ native }) => native.show(first));
    if (!this.#wasShown && first.isMaximized) this.#setState('maximized');
    this.#wasShown = true;
  }

  hide(): void {
    this.isVisible = false;
    this.#whenOpened(({ native }) => native.hide());
  }

  focus(): void {
    this.#whenOpened(({ native }) => native.focus());
  }

  minimize(): void {
    this.#setState('minimized');
  }

  maximize(): void {
    // A window can't be maximized before the desktop knows it: the first show does it.
    if (this.#wasShown) this.#setState('maximized');
    else this.#state = 'maximized';
  }

  setFullScreen(on: boolean): void {
    this.#setState(on ? 'fullscreen' : 'normal');
  }

  restore(): void {
    this.#setState('normal');
  }

  setBounds(bounds: Partial<Rectangle>): void {
    this.#isPlaced ||= bounds.x !== undefined && bounds.y !== undefined;
    const { x: left, y: top, width, height } = bounds;
    this.#change({ left, top, width, height });
  }

  close(): void {
    if (this.page.isOpening)
      this.#whenOpened(({ browser, targetId }) => browser.post('Target.closeTarget', { targetId }));
    else this.handleClosed();
  }

  handleOpened(opened: OpenedWindow): void {
    opened.native.onChange(() => this.#refresh(opened));
    opened.native.onFocusChange((isFocused) => {
      this.isFocused = isFocused;
      this.emit(isFocused ? 'focus' : 'blur');
    });
    this.#setOpened(opened);
    this.page.painted.then(() => this.emit('first-paint'));
  }

  handleClosed(): void {
    if (this.isDestroyed) return;
    this.emit('close');
    this.isDestroyed = true;
    this.isVisible = false;
    this.isFocused = false;
    this.page.isDestroyed = true;
    this.emit('closed');
  }

  #setState(windowState: WindowState): void {
    this.#change({ windowState });
  }

  #change(bounds: Protocol.Browser.Bounds): void {
    this.#whenOpened((opened) => {
      opened.browser.post('Browser.setWindowBounds', { windowId: opened.windowId, bounds });
      this.#refresh(opened);
    });
  }

  async #refresh({ browser, windowId }: OpenedWindow): Promise<void> {
    const answer = await browser.send('Browser.getWindowBounds', { windowId }).catch(() => null);
    if (!answer || this.isDestroyed) return;
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = answer.bounds;
    const bounds = { x: left, y: top, width, height };
    if (windowState === this.#state && isSameRectangle(bounds, this.bounds)) return;
    this.#state = windowState;
    this.bounds = bounds;
    if (windowState === 'normal') this.normalBounds = bounds;
    this.emit('bounds-changed');
  }

  /** Commands given before the window exists wait for it, in their order. */
  #whenOpened(command: (opened: OpenedWindow) => void): void {
    this.#opened.then((opened) => {
      if (!this.isDestroyed) command(opened);
    });
  }
}

function isSameRectangle(a: Rectangle, b: Rectangle): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
}

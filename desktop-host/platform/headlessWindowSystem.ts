import type { Protocol } from 'devtools-protocol';
import type { BrowserProcess } from './browserProcess';
import type { DevToolsSession } from './devTools';
import { BLANK_URL, type PageTarget } from './pageTargets';
import type { Rectangle, WindowOptions } from './platform';
import type { AdoptedWindow, NativeWindow, WindowState, WindowSystem } from './windowSystem';

/** For tests and machines without a display: a window is a page with bounds, and the last one shown has the focus. */
export class HeadlessWindowSystem implements WindowSystem {
  readonly browserFlags = [
    '--headless=new',
    '--screen-info={1600x1000}',
    // Pages draw themselves for a mouse, as on a desktop.
    '--blink-settings=primaryHoverType=2,availableHoverTypes=2,primaryPointerType=4,availablePointerTypes=4',
  ];
  scaleFactor = 1;
  #focused: HeadlessWindow | null = null;
  readonly #contexts = new Map<string, string>();

  async connect(): Promise<void> {}

  expectBrowser(): void {}

  async adoptWindow(open: () => Promise<PageTarget>): Promise<AdoptedWindow> {
    const target = await open();
    const { windowId } = await target.session.send('Browser.getWindowForTarget');
    return { target, native: new HeadlessWindow(this, target.session, windowId) };
  }

  async openWindow(browser: BrowserProcess, partition: string | undefined): Promise<void> {
    const devTools = browser.devTools.browser;
    const browserContextId = partition === undefined ? undefined : await this.#contextOf(partition, devTools);
    await devTools.send('Target.createTarget', { url: BLANK_URL, browserContextId, newWindow: true });
  }

  /** The storage of a partition lasts as long as the browser runs. */
  async #contextOf(partition: string, devTools: DevToolsSession): Promise<string> {
    let context = this.#contexts.get(partition);
    if (!context) {
      context = (await devTools.send('Target.createBrowserContext')).browserContextId;
      this.#contexts.set(partition, context);
    }
    return context;
  }

  onScreenChange(): void {}

  close(): void {}

  moveFocus(window: HeadlessWindow | null): void {
    if (window === this.#focused) return;
    const previous = this.#focused;
    this.#focused = window;
    previous?.reportFocus(false);
    window?.reportFocus(true);
  }

  loseFocus(window: HeadlessWindow): void {
    if (window === this.#focused) this.moveFocus(null);
  }
}

class HeadlessWindow implements NativeWindow {
  reportFocus: (isFocused: boolean) => void = () => {};
  #reportChange: (bounds: Rectangle, state: WindowState) => void = () => {};

  constructor(
    private readonly system: HeadlessWindowSystem,
    private readonly session: DevToolsSession,
    private readonly windowId: number,
  ) {}

  prepare({ x, y, width, height }: WindowOptions): void {
    this.setBounds({ x, y, width, height });
  }

  show(): void {
    this.focus();
  }

  hide(): void {
    this.system.loseFocus(this);
  }

  focus(): void {
    this.system.moveFocus(this);
  }

  setBounds({ x: left, y: top, width, height }: Partial<Rectangle>): void {
    this.#change({ left, top, width, height });
  }

  setState(windowState: WindowState): void {
    this.#change({ windowState });
  }

  onChange(listener: (bounds: Rectangle, state: WindowState) => void): void {
    this.#reportChange = listener;
  }

  onFocusChange(listener: (isFocused: boolean) => void): void {
    this.reportFocus = listener;
  }

  async #change(wanted: Protocol.Browser.Bounds): Promise<void> {
    const { session, windowId } = this;
    session.post('Browser.setWindowBounds', { windowId, bounds: wanted });
    const answer = await session.send('Browser.getWindowBounds', { windowId }).catch(() => null);
    if (!answer) return; // closed meanwhile
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = answer.bounds;
    this.#reportChange({ x: left, y: top, width, height }, windowState);
  }
}

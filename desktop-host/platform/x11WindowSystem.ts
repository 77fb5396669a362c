import type { BrowserProcess } from './browserProcess';
import type { IconPixels } from './decodeIcon';
import type { PageTarget } from './pageTargets';
import type { Rectangle, WindowOptions } from './platform';
import type { AdoptedWindow, NativeWindow, WindowState, WindowSystem } from './windowSystem';
import { type StateName, XDisplay } from './xDisplay';

/** A place on no display. */
const FAR_AWAY = -10_000;
/** What the window manager calls them. */
const STATES: Record<WindowState, StateName[]> = {
  normal: [],
  minimized: ['_NET_WM_STATE_HIDDEN'],
  maximized: ['_NET_WM_STATE_MAXIMIZED_HORZ', '_NET_WM_STATE_MAXIMIZED_VERT'],
  fullscreen: ['_NET_WM_STATE_FULLSCREEN'],
};
/** Place and state change in several steps; in between they don't fit together. */
const SETTLE_MS = 50;

/**
 * The browser shows every window that it creates at once. So a new window is taken from the window manager and moved
 * off the screen in the moment between its creation and its appearance, and given back when it is revealed.
 */
export class X11WindowSystem implements WindowSystem {
  readonly browserFlags: readonly string[];
  scaleFactor = 1;
  /** Called with the next window of the app, while one is awaited. */
  #onNewWindow: ((window: NativeWindow) => void) | null = null;
  #browserPid = 0;
  /** New windows that haven't said yet whose they are. */
  readonly #newcomers = new Set<number>();
  readonly #windows = new Map<number, X11Window>();
  #screenListener = () => {};
  private display!: XDisplay;

  constructor(windowClass: string) {
    this.browserFlags = ['--ozone-platform=x11', `--class=${windowClass}`];
  }

  async connect(): Promise<void> {
    const display = await XDisplay.connect();
    this.display = display;
    display.watch(display.root);
    display.onEvent((event) => {
      switch (event.name) {
        case 'CreateNotify':
          if (event.overrideRedirect) break;
          display.watch(event.wid);
          this.#newcomers.add(event.wid);
          this.#identify(event.wid);
          break;
        case 'PropertyNotify':
          if (this.#newcomers.has(event.wid)) this.#identify(event.wid);
          else if (event.wid === display.root) this.#handleRootProperty(event.atom);
          else if (event.atom === display.atom('_NET_WM_STATE')) this.#windows.get(event.wid)?.handleChange();
          else if (event.atom === display.atom('_NET_WM_ICON')) this.#windows.get(event.wid)?.keepIcon();
          break;
        case 'ConfigureNotify':
          this.#windows.get(event.wid)?.handleChange(event.x);
          break;
        case 'DestroyNotify':
          this.#windows.delete(event.wid);
          this.#newcomers.delete(event.wid);
          break;
      }
    });
  }

  expectBrowser(pid: number): void {
    this.#browserPid = pid;
  }

  async adoptWindow(open: () => Promise<PageTarget>): Promise<AdoptedWindow> {
    const created = new Promise<NativeWindow>((resolve) => {
      this.#onNewWindow = resolve;
    });
    try {
      const [target, native] = await Promise.all([open(), created]);
      return { target, native };
    } finally {
      this.#onNewWindow = null;
    }
  }

  openWindow(browser: BrowserProcess, partition: string | undefined): Promise<void> {
    return browser.openWindow(partition);
  }

  onScreenChange(listener: () => void): void {
    this.#screenListener = listener;
  }

  close(): void {
    this.display.close();
  }

  /**
   * The browser gives a window its properties just after it has created it, and shows it 50 ms later at the earliest.
   * On a busy machine both can take as long as they like.
   */
  async #identify(id: number): Promise<void> {
    const [pid, role] = await Promise.all([
      this.display.property(id, '_NET_WM_PID'),
      this.display.property(id, 'WM_WINDOW_ROLE'),
    ]);
    if (pid.length < 4) return;
    const isOfBrowser = pid.readUInt32LE(0) === this.#browserPid;
    if (isOfBrowser && role.length === 0) return;
    if (!this.#newcomers.delete(id)) return; // another property has already told
    if (isOfBrowser) this.#handleBrowserWindow(id, role.toString());
    else this.display.ignore(id);
  }

  #handleBrowserWindow(id: number, role: string): void {
    // The app's windows are those without tabs. One with tabs comes from a shortcut of the browser and is closed before
    // its page loads, so nobody has to see it either. The browser's dialogs and developer tools are left alone.
    const isAppWindow = role === 'pop-up' && this.#onNewWindow !== null;
    if (!isAppWindow && role !== 'browser') return;
    const window = new X11Window(this, this.display, id);
    this.#windows.set(id, window);
    if (!isAppWindow) return;
    this.#onNewWindow?.(window);
    this.#onNewWindow = null;
  }

  async #handleRootProperty(atom: number): Promise<void> {
    if (atom === this.display.atom('_NET_WORKAREA')) this.#screenListener();
    if (atom !== this.display.atom('_NET_ACTIVE_WINDOW')) return;
    const value = await this.display.property(this.display.root, '_NET_ACTIVE_WINDOW');
    const active = value.length >= 4 ? value.readUInt32LE(0) : 0;
    // The window that loses the focus hears of it first.
    for (const window of this.#windows.values()) if (window.id !== active) window.setFocused(false);
    this.#windows.get(active)?.setFocused(true);
  }
}

class X11Window implements NativeWindow {
  /** Unmanaged and off the screen, as every window is until it is first shown. */
  #isConcealed = true;
  #isMapped = false;
  #isFocused = false;
  /** Where to appear; whatever is missing the window manager or the browser has chosen. */
  #normalBounds: Partial<Rectangle> = {};
  #minSize = { minWidth: 0, minHeight: 0 };
  #state: WindowState = 'normal';
  #icon: IconPixels | null = null;
  #settling: NodeJS.Timeout | undefined;
  #reportChange: (bounds: Rectangle, state: WindowState) => void = () => {};
  #reportFocus: (isFocused: boolean) => void = () => {};

  constructor(
    private readonly system: X11WindowSystem,
    private readonly display: XDisplay,
    readonly id: number,
  ) {
    this.#conceal();
  }

  prepare({ x, y, width, height, minWidth = 0, minHeight = 0 }: WindowOptions): void {
    this.#minSize = { minWidth, minHeight };
    this.setBounds({ x, y, width, height });
  }

  show(): void {
    if (!this.#isMapped) this.#appear();
    this.focus();
  }

  hide(): void {
    if (!this.#isMapped) return;
    this.#isMapped = false;
    this.display.withdraw(this.id);
  }

  focus(): void {
    this.display.activate(this.id);
  }

  setBounds(bounds: Partial<Rectangle>): void {
    const { x, y, width, height } = bounds;
    if (!this.#isMapped) this.#normalBounds = { ...this.#normalBounds, ...bounds };
    const place = this.#isConcealed ? {} : { x, y };
    this.display.configure(this.id, scaled({ ...place, width, height }, this.system.scaleFactor));
  }

  setState(state: WindowState): void {
    const { display, id } = this;
    const isMinimized = this.#state === 'minimized';
    this.#state = state;
    if (!this.#isMapped) return; // takes effect when the window is shown
    if (state === 'minimized') display.minimize(id);
    else if (isMinimized) display.activate(id);
    else if (state === 'normal') display.changeStates(id, 'remove', [...STATES.maximized, ...STATES.fullscreen]);
    else display.changeStates(id, 'add', STATES[state]);
  }

  setIcon(icon: IconPixels): void {
    this.#icon = icon;
    this.display.setIcon(this.id, icon);
  }

  /** The browser replaces the icon by the page's small one whenever it likes. */
  async keepIcon(): Promise<void> {
    if (this.#icon && (await this.display.iconWidth(this.id)) !== this.#icon[0]) this.setIcon(this.#icon);
  }

  onChange(listener: (bounds: Rectangle, state: WindowState) => void): void {
    this.#reportChange = listener;
  }

  onFocusChange(listener: (isFocused: boolean) => void): void {
    this.#reportFocus = listener;
  }

  setFocused(isFocused: boolean): void {
    if (isFocused === this.#isFocused) return;
    this.#isFocused = isFocused;
    this.#reportFocus(isFocused);
  }

  handleChange(x?: number): void {
    if (this.#isConcealed) {
      // The browser has given its new window a place on the screen.
      if (x !== undefined && x !== FAR_AWAY) this.#conceal();
      return;
    }
    clearTimeout(this.#settling);
    this.#settling = setTimeout(() => this.#readChange(), SETTLE_MS);
  }

  #conceal(): void {
    this.display.setManaged(this.id, false);
    this.display.configure(this.id, { x: FAR_AWAY, y: FAR_AWAY });
  }

  /** The desktop sees the window for the first time, or anew after it was hidden. */
  #appear(): void {
    const { display, id } = this;
    const { scaleFactor } = this.system;
    if (this.#isConcealed) {
      display.withdraw(id);
      display.setManaged(id, true);
      this.#isConcealed = false;
    }
    display.configure(id, scaled(this.#normalBounds, scaleFactor));
    display.setSizeHints(id, {
      isPlaced: this.#normalBounds.x !== undefined,
      ...scaled(this.#minSize, scaleFactor),
    });
    display.setStates(id, this.#state === 'minimized' ? [] : STATES[this.#state]);
    display.map(id);
    this.#isMapped = true;
  }

  async #readChange(): Promise<void> {
    const [area, states] = await Promise.all([this.display.area(this.id), this.display.states(this.id)]);
    if (!area || !this.#isMapped) return;
    this.#state =
      (['minimized', 'fullscreen', 'maximized'] as const).find((state) =>
        STATES[state].every((name) => states.includes(name)),
      ) ?? 'normal';
    const bounds = scaled(area, 1 / this.system.scaleFactor);
    if (this.#state === 'normal') this.#normalBounds = bounds;
    this.#reportChange(bounds, this.#state);
  }
}

function scaled<Area extends object>(area: Area, factor: number): Area {
  const entries = Object.entries(area).map(([side, value]) => [side, value && Math.round(value * factor)]);
  return Object.fromEntries(entries);
}

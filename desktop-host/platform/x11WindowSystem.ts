import type { BrowserProcess } from './browserProcess';
import type { FirstShow, NativeWindow, WindowSystem } from './windowSystem';
import { XDisplay } from './xDisplay';

const ADOPT_LIMIT_MS = 10_000;

// Flags of WM_NORMAL_HINTS, and where the values stand in it.
const US_POSITION = 1;
const P_POSITION = 4;
const P_MIN_SIZE = 16;
const HINT_FLAGS = 0;
const HINT_MIN_WIDTH = 5;
const HINT_MIN_HEIGHT = 6;
const HINT_COUNT = 18;

/**
 * The browser shows every window that it creates at once. So a new window is taken from the window manager and made
 * invisible in the moment between its creation and its appearance; the first `show` gives it back.
 */
export class X11WindowSystem implements WindowSystem {
  readonly browserFlags: readonly string[];
  /** Called with each new top-level window of the browser while one is awaited. */
  #onNewWindow: ((window: number) => void) | null = null;
  #browserPid = 0;
  readonly #windows = new Map<number, X11Window>();
  #screenListener = () => {};

  private constructor(
    private readonly display: XDisplay,
    windowClass: string,
  ) {
    this.browserFlags = ['--ozone-platform=x11', `--class=${windowClass}`];
  }

  static async connect(windowClass: string): Promise<X11WindowSystem> {
    const display = await XDisplay.connect();
    const system = new X11WindowSystem(display, windowClass);
    display.watch(display.root);
    display.onEvent((event) => {
      switch (event.name) {
        case 'CreateNotify':
          if (!event.overrideRedirect) system.#considerNewWindow(event.wid);
          break;
        case 'PropertyNotify':
          if (event.wid === display.root) system.#handleRootProperty(event.atom);
          else if (event.atom === display.atom('_NET_WM_STATE')) system.#windows.get(event.wid)?.reportChange();
          break;
        case 'ConfigureNotify':
          system.#windows.get(event.wid)?.reportChange();
          break;
        case 'DestroyNotify':
          system.#windows.delete(event.wid);
          break;
      }
    });
    return system;
  }

  expectBrowser(pid: number): void {
    this.#browserPid = pid;
  }

  async adoptWindow<Opened>(open: () => Promise<Opened>): Promise<{ opened: Opened; native: NativeWindow }> {
    const created = new Promise<number>((resolve, reject) => {
      this.#onNewWindow = resolve;
      setTimeout(() => reject(new Error('The browser created no window')), ADOPT_LIMIT_MS).unref();
    });
    try {
      const [opened, id] = await Promise.all([open(), created]);
      const native = new X11Window(this.display, id);
      this.#windows.set(id, native);
      return { opened, native };
    } finally {
      this.#onNewWindow = null;
    }
  }

  async openPartition(browser: BrowserProcess, name: string): Promise<void> {
    browser.openProfile(name);
  }

  onScreenChange(listener: () => void): void {
    this.#screenListener = listener;
  }

  close(): void {
    this.display.close();
  }

  async #considerNewWindow(id: number): Promise<void> {
    if (!this.#onNewWindow || !(await this.#isAppWindow(id)) || !this.#onNewWindow) return;
    this.display.setManaged(id, false);
    this.display.setArea(id, 'none');
    this.display.watch(id);
    this.#onNewWindow(id);
    this.#onNewWindow = null;
  }

  /**
   * Whether this is a window without the browser's own controls. The browser gives a window its properties just after
   * it has created it, and shows it 50 ms later at the earliest.
   */
  async #isAppWindow(id: number): Promise<boolean> {
    for (let attempt = 0; attempt < 10; attempt++) {
      const [pid, role] = await Promise.all([
        this.display.property(id, '_NET_WM_PID'),
        this.display.property(id, 'WM_WINDOW_ROLE'),
      ]);
      if (pid.length >= 4 && role.length > 0) {
        return pid.readUInt32LE(0) === this.#browserPid && role.toString() === 'pop-up';
      }
      await new Promise((resolve) => setTimeout(resolve, 3));
    }
    return false;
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
  #wasShown = false;
  #isFocused = false;
  reportChange: () => void = () => {};
  #reportFocus: (isFocused: boolean) => void = () => {};

  constructor(
    private readonly display: XDisplay,
    readonly id: number,
  ) {}

  async show(first: FirstShow): Promise<void> {
    if (!this.#wasShown) {
      this.#wasShown = true;
      await this.#prepareFirstShow(first);
    }
    this.display.map(this.id);
    this.focus();
  }

  hide(): void {
    // Before its first show the window is invisible and the browser may still be about to map it.
    if (this.#wasShown) this.display.withdraw(this.id);
  }

  focus(): void {
    this.display.activate(this.id);
  }

  onChange(listener: () => void): void {
    this.reportChange = listener;
  }

  onFocusChange(listener: (isFocused: boolean) => void): void {
    this.#reportFocus = listener;
  }

  setFocused(isFocused: boolean): void {
    if (isFocused === this.#isFocused) return;
    this.#isFocused = isFocused;
    this.#reportFocus(isFocused);
  }

  async #prepareFirstShow({ isPlaced, isMaximized, minWidth, minHeight }: FirstShow): Promise<void> {
    const stored = await this.display.property(this.id, 'WM_NORMAL_HINTS');
    const hints = Array.from({ length: HINT_COUNT }, (_, index) =>
      stored.length >= 4 * (index + 1) ? stored.readInt32LE(4 * index) : 0,
    );
    const flags = (hints[HINT_FLAGS] ?? 0) & ~(US_POSITION | P_POSITION);
    hints[HINT_FLAGS] = flags | P_MIN_SIZE | (isPlaced ? US_POSITION | P_POSITION : 0);
    hints[HINT_MIN_WIDTH] = minWidth;
    hints[HINT_MIN_HEIGHT] = minHeight;
    this.display.setProperty(this.id, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', hints);

    if (isMaximized) {
      const maximized = (['_NET_WM_STATE_MAXIMIZED_HORZ', '_NET_WM_STATE_MAXIMIZED_VERT'] as const).map((name) =>
        this.display.atom(name),
      );
      this.display.setProperty(this.id, '_NET_WM_STATE', 'ATOM', maximized);
    }
    this.display.withdraw(this.id);
    this.display.setManaged(this.id, true);
    this.display.setArea(this.id, 'whole');
  }
}

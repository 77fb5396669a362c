import type { BrowserProcess } from './browserProcess';
import { OPENER_URL } from './pageTargets';
import type { NativeWindow, WindowSystem } from './windowSystem';

/** For tests and machines without a display: a window is a page, and the last one shown has the focus. */
export class HeadlessWindowSystem implements WindowSystem {
  readonly browserFlags = ['--headless=new', '--screen-info={1600x1000}'];
  #focused: HeadlessWindow | null = null;

  expectBrowser(): void {}

  async adoptWindow<Opened>(open: () => Promise<Opened>): Promise<{ opened: Opened; native: NativeWindow }> {
    return { opened: await open(), native: new HeadlessWindow(this) };
  }

  /** Its storage lasts as long as the browser runs. */
  async openPartition(browser: BrowserProcess, _name: string): Promise<void> {
    const devTools = browser.devTools.browser;
    const { browserContextId } = await devTools.send('Target.createBrowserContext');
    await devTools.send('Target.createTarget', { url: OPENER_URL, browserContextId, newWindow: true });
  }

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

  onScreenChange(): void {}

  close(): void {}
}

class HeadlessWindow implements NativeWindow {
  reportFocus: (isFocused: boolean) => void = () => {};

  constructor(private readonly system: HeadlessWindowSystem) {}

  show(): void {
    this.focus();
  }

  hide(): void {
    this.system.loseFocus(this);
  }

  focus(): void {
    this.system.moveFocus(this);
  }

  onChange(): void {}

  onFocusChange(listener: (isFocused: boolean) => void): void {
    this.reportFocus = listener;
  }
}

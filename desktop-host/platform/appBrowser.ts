import { BrowserPage } from './browserPage';
import { BrowserPageSession } from './browserPageSession';
import { BrowserProcess } from './browserProcess';
import { BrowserWindow } from './browserWindow';
import type { HostIpc } from './hostIpc';
import { type PageTarget, PageTargets } from './pageTargets';
import type { WindowOptions } from './platform';
import { routeRequests } from './requestRouter';
import { WindowOpener } from './windowOpener';
import type { WindowSystem } from './windowSystem';

const CLOSE_LIMIT_MS = 3000;

export interface AppBrowserOptions {
  folder: string;
  system: WindowSystem;
  flags: readonly string[];
  ipc: HostIpc;
  onAllWindowsClosed(): void;
  /** The browser has ended although nobody stopped it. */
  onLost(): void;
}

/** The running browser, with the windows and page sessions of the app. */
export class AppBrowser {
  readonly #windows = new Set<BrowserWindow>();
  /** By the id of their main frame. */
  readonly #pages = new Map<string, { page: BrowserPage; session: BrowserPageSession }>();
  readonly #sessions = new Map<string | undefined, BrowserPageSession>();
  readonly #windowOpener: WindowOpener;
  #isStopping = false;

  private constructor(
    private readonly process: BrowserProcess,
    private readonly targets: PageTargets,
    private readonly defaultOpener: PageTarget,
    private readonly options: AppBrowserOptions,
  ) {
    this.#windowOpener = new WindowOpener(targets, options.system);
    routeRequests(
      this.devTools,
      (frameId) => this.#pages.get(frameId)?.page,
      (frameId) => (this.#pages.get(frameId)?.session ?? this.session()).schemeHandler,
    );
    process.ended.then(() => {
      if (!this.#isStopping) options.onLost();
      for (const window of this.#windows) window.handleClosed();
    });
  }

  static async start(options: AppBrowserOptions): Promise<AppBrowser> {
    const { system } = options;
    const starting = BrowserProcess.start({
      folder: options.folder,
      flags: [...system.browserFlags, ...options.flags],
      onLaunch: (pid) => system.expectBrowser(pid),
    });
    const following = starting.then(({ devTools }) => new PageTargets(devTools));
    const { target } = await system.adoptWindow(async () => (await following).nextOpener());
    return new AppBrowser(await starting, await following, target, options);
  }

  get devTools() {
    return this.process.devTools.browser;
  }

  session(partition?: string): BrowserPageSession {
    let session = this.#sessions.get(partition);
    if (!session) {
      session = new BrowserPageSession(this.devTools, async () =>
        partition === undefined ? this.defaultOpener : this.#openPartition(partition),
      );
      this.#sessions.set(partition, session);
    }
    return session;
  }

  createWindow(options: WindowOptions): BrowserWindow {
    const page = new BrowserPage(this.options.ipc, options.bridge, (pageUrl) => this.#open(window, pageUrl, options));
    const window = new BrowserWindow(page, options);
    this.#windows.add(window);
    window.on('closed', () => {
      this.#windows.delete(window);
      if (this.#windows.size === 0) this.options.onAllWindowsClosed();
    });
    return window;
  }

  async closeWindows(): Promise<void> {
    const closed = [...this.#windows].map((window) => {
      window.close();
      return new Promise<void>((resolve) => window.on('closed', resolve));
    });
    const limit = new Promise((resolve) => setTimeout(resolve, CLOSE_LIMIT_MS).unref());
    await Promise.race([Promise.all(closed), limit]);
  }

  async stop(): Promise<void> {
    this.#isStopping = true;
    await this.process.quit();
    this.options.system.close();
  }

  async #open(window: BrowserWindow, pageUrl: string, options: WindowOptions): Promise<void> {
    const session = this.session(options.partition);
    try {
      const opener = await session.opener();
      const opened = await this.#windowOpener.open(pageUrl, opener, options, async (target) => {
        this.#pages.set(target.id, { page: window.page, session });
        target.closed.then(() => {
          this.#pages.delete(target.id);
          window.handleClosed();
        });
        await window.page.attach(target.session, target.id);
      });
      window.handleOpened(opened);
    } catch (error) {
      console.error('[platform] A window could not be opened:', error);
      window.handleClosed();
    }
  }

  async #openPartition(name: string): Promise<PageTarget> {
    const { system } = this.options;
    const openPage = async () => {
      const opener = this.targets.nextOpener();
      await system.openPartition(this.process, name);
      return opener;
    };
    const { target } = await this.#windowOpener.inTurn(() => system.adoptWindow(openPage));
    return target;
  }
}

import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from './devTools';
import type { PageTarget } from './pageTargets';
import type { PagePermission, PageSession, SchemeHandler } from './platform';
import { toPageUrl } from './schemeUrls';
import type { AdoptedWindow } from './windowSystem';

type BrowserPermission = Protocol.Browser.PermissionType;

const PERMISSIONS: Record<PagePermission, BrowserPermission[]> = {
  microphone: ['audioCapture'],
  notifications: ['notifications'],
  clipboard: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
};
/** Not the page's to ask for: which servers it may call is the business of its content policy. */
const ALWAYS_GRANTED: BrowserPermission[] = ['localNetwork', 'loopbackNetwork'];

export class BrowserPageSession implements PageSession {
  /** By the host in the URL. */
  readonly #schemeHandlers = new Map<string, SchemeHandler>();
  /** The window opened last. Its page carries out the session's own commands. */
  #latest: Promise<AdoptedWindow> | undefined;
  #isLatestTaken = false;
  #hasRefusedAll = false;

  constructor(
    private readonly browser: DevToolsSession,
    /** Opens a blank window of this partition. */
    private readonly open: () => Promise<AdoptedWindow>,
  ) {}

  /** A blank window for a new page of the app. */
  takeWindow(): Promise<AdoptedWindow> {
    if (this.#isLatestTaken) this.#latest = undefined;
    this.#isLatestTaken = true;
    return this.#latestWindow();
  }

  handleScheme(_scheme: string, handler: SchemeHandler, host = 'app'): void {
    this.#schemeHandlers.set(host, handler);
  }

  /** Answers the private scheme. */
  readonly schemeHandler: SchemeHandler = async (request) => {
    const { host } = new URL(request.url);
    const handler = this.#schemeHandlers.get(host);
    if (!handler) throw new Error(`Nobody answers for the host "${host}"`);
    return handler(request);
  };

  /** A page of the session that can do something for the host. */
  async page(): Promise<PageTarget> {
    return (await this.#latestWindow()).target;
  }

  async setPermissions(url: string, granted: readonly PagePermission[]): Promise<void> {
    const { target } = await this.#latestWindow();
    await this.#grantOnly(target, granted, new URL(toPageUrl(url)).origin);
  }

  async clearStorage(origin: string): Promise<void> {
    const { target } = await this.#latestWindow();
    await target.session.send('Storage.clearDataForOrigin', { origin: toPageUrl(origin), storageTypes: 'all' });
  }

  #latestWindow(): Promise<AdoptedWindow> {
    this.#latest ??= this.#openWindow();
    return this.#latest;
  }

  async #openWindow(): Promise<AdoptedWindow> {
    const window = await this.open();
    window.target.closed.then(async () => {
      if ((await this.#latest) === window) this.#latest = undefined;
    });
    if (!this.#hasRefusedAll) {
      this.#hasRefusedAll = true;
      await this.#grantOnly(window.target, []); // to every origin that gets no grants of its own
    }
    return window;
  }

  #grantOnly({ browserContextId }: PageTarget, granted: readonly PagePermission[], origin?: string): Promise<void> {
    const permissions = [...granted.flatMap((name) => PERMISSIONS[name]), ...ALWAYS_GRANTED];
    return this.browser.send('Browser.grantPermissions', { origin, permissions, browserContextId });
  }
}

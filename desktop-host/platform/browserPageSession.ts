import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from './devTools';
import type { PageTarget } from './pageTargets';
import type { PagePermission, PageSession, SchemeHandler } from './platform';
import { toPageUrl } from './schemeUrls';

type BrowserPermission = Protocol.Browser.PermissionType;

const PERMISSIONS: Record<PagePermission, BrowserPermission[]> = {
  microphone: ['audioCapture'],
  notifications: ['notifications'],
  clipboard: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
};
/** Not the page's to ask for: which servers it may call is the business of its content policy. */
const ALWAYS_GRANTED: BrowserPermission[] = ['localNetwork', 'loopbackNetwork'];

export class BrowserPageSession implements PageSession {
  /** Answers the private scheme. */
  schemeHandler: SchemeHandler | undefined;
  #opener: Promise<PageTarget> | undefined;

  constructor(
    private readonly browser: DevToolsSession,
    private readonly openPartition: () => Promise<PageTarget>,
  ) {}

  /** The hidden page of this partition from which its windows are opened. */
  opener(): Promise<PageTarget> {
    this.#opener ??= this.openPartition().then(async (opener) => {
      await this.#grantOnly(opener, []); // to every origin that gets no grants of its own
      return opener;
    });
    return this.#opener;
  }

  handleScheme(_scheme: string, handler: SchemeHandler): void {
    this.schemeHandler = handler;
  }

  async setPermissions(url: string, granted: readonly PagePermission[]): Promise<void> {
    await this.#grantOnly(await this.opener(), granted, new URL(toPageUrl(url)).origin);
  }

  async clearStorage(origin: string): Promise<void> {
    const { session } = await this.opener();
    await session.send('Storage.clearDataForOrigin', { origin: toPageUrl(origin), storageTypes: 'all' });
  }

  #grantOnly({ browserContextId }: PageTarget, granted: readonly PagePermission[], origin?: string): Promise<void> {
    const permissions = [...granted.flatMap((name) => PERMISSIONS[name]), ...ALWAYS_GRANTED];
    return this.browser.send('Browser.grantPermissions', { origin, permissions, browserContextId });
  }
}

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

  /** `opener` answers the hidden page of this partition from which its windows are opened. */
  constructor(
    private readonly browser: DevToolsSession,
    readonly opener: () => Promise<PageTarget>,
  ) {}

  handleScheme(_scheme: string, handler: SchemeHandler): void {
    this.schemeHandler = handler;
  }

  async setPermissions(url: string, granted: readonly PagePermission[]): Promise<void> {
    const { browserContextId } = await this.opener();
    await this.browser.send('Browser.grantPermissions', {
      origin: new URL(toPageUrl(url)).origin,
      permissions: [...granted.flatMap((name) => PERMISSIONS[name]), ...ALWAYS_GRANTED],
      browserContextId,
    });
  }

  async clearStorage(origin: string): Promise<void> {
    const { session } = await this.opener();
    await session.send('Storage.clearDataForOrigin', { origin: toPageUrl(origin), storageTypes: 'all' });
  }
}

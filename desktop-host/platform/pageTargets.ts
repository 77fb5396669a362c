import type { Protocol } from 'devtools-protocol';
import type { DevToolsConnection, DevToolsSession } from './devTools';

type TargetInfo = Protocol.Target.TargetInfo;

const OPEN_LIMIT_MS = 10_000;

/** The address of the hidden pages from which windows are opened. */
export const OPENER_URL = 'data:text/html,<title>Quorvanel</title>';

export interface PageTarget {
  session: DevToolsSession;
  /** Also the id of the page's main frame. */
  id: string;
  browserContextId: string | undefined;
  closed: Promise<void>;
}

interface Awaited {
  matches(info: TargetInfo): boolean;
  resolve(target: PageTarget): void;
}

/**
 * Hands each new page of the browser to whoever asked for it. All others are closed before they load anything: they
 * are windows that pages wanted to open, and those of the browser's own shortcuts.
 */
export class PageTargets {
  readonly #awaited = new Set<Awaited>();
  readonly #closeListeners = new Map<string, () => void>();

  constructor(devTools: DevToolsConnection) {
    const { browser } = devTools;
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const awaited = [...this.#awaited].find(({ matches }) => matches(targetInfo));
      if (!awaited) {
        browser.post('Target.closeTarget', { targetId: targetInfo.targetId });
        return;
      }
      this.#awaited.delete(awaited);
      const { targetId: id, browserContextId } = targetInfo;
      const closed = new Promise<void>((resolve) => this.#closeListeners.set(sessionId, resolve));
      awaited.resolve({ session: devTools.session(sessionId), id, browserContextId, closed });
    });
    browser.on('Target.detachedFromTarget', ({ sessionId }) => {
      this.#closeListeners.get(sessionId)?.();
      this.#closeListeners.delete(sessionId);
      devTools.endSession(sessionId);
    });
    // New pages wait, so that they get their bridge and their guard before they load anything.
    browser.post('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
  }

  /** The next page that fits. Its first document waits for `Runtime.runIfWaitingForDebugger`. */
  next(matches: (info: TargetInfo) => boolean): Promise<PageTarget> {
    return new Promise((resolve, reject) => {
      const awaited = { matches, resolve };
      this.#awaited.add(awaited);
      setTimeout(() => {
        if (this.#awaited.delete(awaited)) reject(new Error('The browser opened no page'));
      }, OPEN_LIMIT_MS).unref();
    });
  }

  async nextOpener(): Promise<PageTarget> {
    const opener = await this.next(({ url }) => url === OPENER_URL);
    const { session } = opener;
    session.post('Runtime.runIfWaitingForDebugger');
    session.post('Inspector.enable');
    session.on('Inspector.targetCrashed', () => session.post('Page.reload'));
    return opener;
  }
}

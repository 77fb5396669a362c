import { errorMessage } from '../errorMessage';
import type { DevToolsSession } from './devTools';
import { Emitter } from './emitter';
import { FrameTree } from './frameTree';
import type { HostIpc } from './hostIpc';
import { BINDING_NAME, type PageMessage, pageScript, receiverCalls } from './hostLink';
import { BLANK_URL, type PageTarget } from './pageTargets';
import type { PageEvents, WindowPage } from './platform';
import { toHostUrl, toPageUrl } from './schemeUrls';

/** How long after its load an empty page counts as painted. */
const EMPTY_PAGE_DELAY_MS = 1000;

let lastPageId = 0;

export class BrowserPage extends Emitter<PageEvents> implements WindowPage {
  readonly id = ++lastPageId;
  isDestroyed = false;
  readonly #frames = new FrameTree();
  #session: DevToolsSession | null = null;
  #setAttached!: (session: DevToolsSession) => void;
  readonly #attached = new Promise<DevToolsSession>((resolve) => {
    this.#setAttached = resolve;
  });
  #isBlank = true;
  #setPainted!: () => void;
  /** The first document has something to show. */
  readonly painted = new Promise<void>((resolve) => {
    this.#setPainted = resolve;
  });
  #isAllowed: (url: string) => boolean = () => false;
  // Both without their fragment, as the browser reports requests and documents.
  /** The document that the host itself asked for, until its request has come by. */
  #ownLoad: string | null = null;
  /** The last document that the guard has let in. */
  #admittedUrl: string | null = null;
  /** The beginning of a message that is still arriving. */
  #slices: string[] = [];

  constructor(
    private readonly ipc: HostIpc,
    private readonly bridge: string,
  ) {
    super();
  }

  get mainFrame() {
    return this.#frames.main;
  }

  loadUrl(url: string): void {
    const pageUrl = toPageUrl(url);
    this.#attached.then((session) => {
      this.#ownLoad = withoutFragment(pageUrl);
      session.post('Page.navigate', { url: pageUrl });
    });
  }

  reload(): void {
    this.#attached.then((session) => session.post('Page.reload'));
  }

  guardNavigation(isAllowed: (url: string) => boolean): void {
    this.#isAllowed = isAllowed;
  }

  send(channel: string, ...args: unknown[]): void {
    this.#run(receiverCalls({ type: 'event', channel, args }), this.#frames.mainContextId);
  }

  /** Takes over a blank page, whose next documents will all have the bridge. */
  async attach({ session, id }: PageTarget): Promise<void> {
    this.#session = session;
    this.#frames.follow(session, id);
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === BINDING_NAME) this.#receive(payload, executionContextId);
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== id || frame.url === BLANK_URL) return;
      this.#isBlank = false;
      // A page can unhook what keeps it from replacing itself by a blob. Whoever trusted its document must know.
      if (frame.url !== this.#admittedUrl) this.emit('navigation-started', toHostUrl(frame.url));
    });
    session.on('Page.loadEventFired', () => {
      if (this.#isBlank) return;
      setTimeout(this.#setPainted, EMPTY_PAGE_DELAY_MS);
      this.emit('loaded');
    });
    session.on('Page.lifecycleEvent', ({ name }) => {
      if (name === 'firstPaint' && !this.#isBlank) this.#setPainted();
    });
    session.on('Page.windowOpen', ({ url }) => this.emit('new-window-requested', toHostUrl(url)));
    session.on('Inspector.targetCrashed', () => this.emit('crashed'));

    await Promise.all([
      session.send('Page.enable'),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      session.send('Runtime.enable'),
      session.send('Inspector.enable'),
      session.send('Runtime.addBinding', { name: BINDING_NAME }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: pageScript(this.bridge) }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]);
    this.#setAttached(session);
  }

  /** Decides on a request for a new document in the main frame. */
  admitNavigation(pageUrl: string): boolean {
    const isOwnLoad = pageUrl === this.#ownLoad;
    this.#ownLoad = null;
    const url = toHostUrl(pageUrl);
    if (!isOwnLoad && !this.#isAllowed(url)) return false;
    this.#admittedUrl = pageUrl;
    this.emit('navigation-started', url);
    return true;
  }

  async #receive(payload: string, executionContextId: number): Promise<void> {
    if (payload.startsWith('+')) {
      this.#slices.push(payload.slice(1));
      return;
    }
    const message = parseMessage(this.#slices.join('') + payload);
    this.#slices = [];
    if (!message) return;
    if ('refusedUrl' in message) {
      this.#isAllowed(toHostUrl(message.refusedUrl));
      return;
    }

    const context = this.#frames.contextOf(executionContextId);
    const sender = { page: this, frame: context?.frame ?? null };
    const { id } = message;
    if (id === undefined) {
      this.ipc.receive(sender, message);
      return;
    }
    const reply = await this.ipc
      .answer(sender, message)
      .then((result) => receiverCalls({ type: 'answer', id, result }))
      .catch((error) => receiverCalls({ type: 'failure', id, error: errorMessage(error) }));
    this.#run(reply, context?.uniqueId);
  }

  #run(expressions: string[], uniqueContextId: string | undefined): void {
    if (!uniqueContextId) return;
    for (const expression of expressions) {
      this.#session?.post('Runtime.evaluate', { expression, uniqueContextId, silent: true });
    }
  }
}

/** Null for nonsense, which a page can send when it has tampered with its own built-in objects. */
function parseMessage(text: string): PageMessage | null {
  try {
    const message: PageMessage = JSON.parse(text);
    if ('refusedUrl' in message) return message;
    for (const { argument, member, base64 } of message.buffers) {
      const bytes = Buffer.from(base64, 'base64');
      if (member === null) message.args[argument] = bytes;
      else (message.args[argument] as Record<string, unknown>)[member] = bytes;
    }
    return Array.isArray(message.args) ? message : null;
  } catch {
    return null;
  }
}

function withoutFragment(url: string): string {
  return new URL(url).href.replace(/#.*/, '');
}

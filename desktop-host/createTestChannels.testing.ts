import { createMainWindowChannels } from './mainWindowChannels';
import { createMainWindowLeaseGuard } from './mainWindowLease';
import type { AppWindow, ChannelCall, ChannelHandler, Ipc } from './platform/platform';
import { createSenderChecks } from './senderChecks';

const ENTRY = 'quorvanel://app/index.html';

/** The channels of a host whose main window is open, with the real checks of who calls them. */
export function createTestChannels() {
  const handlers = new Map<string, ChannelHandler>();
  const ipc: Ipc = { handle: (channel, handler) => handlers.set(channel, handler), on: () => {} };
  const main = createWindow(1);
  const popup = createWindow(2);
  const mainLease = createMainWindowLeaseGuard(() => main.page.id);
  const senderChecks = createSenderChecks({
    trustedEntry: { kind: 'packaged-app', entryUrl: ENTRY },
    mainLease,
    getMainWindow: () => main,
  });

  const senders = {
    main: { page: main.page, frame: main.page.mainFrame },
    popup: { page: popup.page, frame: popup.page.mainFrame },
    subFrame: { page: main.page, frame: { parent: main.page.mainFrame, url: ENTRY } },
  } satisfies Record<string, ChannelCall>;

  async function callFrom(sender: keyof typeof senders, channel: string, ...args: unknown[]): Promise<unknown> {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`No handler for ${channel}`);
    return handler(senders[sender], ...args);
  }

  return {
    mainLease,
    answerMainWindow: createMainWindowChannels(ipc, senderChecks),
    getChannels: () => [...handlers.keys()],
    callFrom,
    call: (channel: string, ...args: unknown[]) => callFrom('main', channel, ...args),
  };
}

function createWindow(id: number) {
  return { isDestroyed: false, page: { id, isDestroyed: false, mainFrame: { parent: null, url: ENTRY } } } as AppWindow;
}

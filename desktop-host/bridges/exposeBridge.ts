import type { ChannelLink } from '../../common/bridge/channels';
import type { BridgeLink } from '../platform/platform';

// Provided by the window platform.
declare const hostLink: BridgeLink;

/** Creates the page's only global for the host. Scripts of the page can neither replace nor change it. */
export function exposeBridge(
  name: 'desktopBridge' | 'desktopZibboAPI' | 'screenshotAPI',
  createBridge: (link: ChannelLink) => object,
) {
  const bridge = createBridge(hostLink);
  for (const member of Object.values(bridge)) Object.freeze(member);
  Object.defineProperty(globalThis, name, { value: Object.freeze(bridge), enumerable: true });
}

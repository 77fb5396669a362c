import type { ChannelLink } from '../../common/bridge/channels';
import type { BridgeLink } from '../platform/platform';

// The window platform puts it in scope.
declare const hostLink: BridgeLink;

/** Gives the page its one global, which its scripts can neither replace nor change. */
export function exposeBridge(
  name: 'desktopBridge' | 'desktopZibboAPI' | 'screenshotAPI',
  createBridge: (link: ChannelLink) => object,
) {
  const bridge = createBridge(hostLink);
  for (const member of Object.values(bridge)) Object.freeze(member);
  Object.defineProperty(globalThis, name, { value: Object.freeze(bridge), enumerable: true });
}

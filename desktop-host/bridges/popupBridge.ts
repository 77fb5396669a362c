import type { BridgeLink } from '../platform/platform';
import { createAllowList } from './allowList';
import type { DesktopPlatform, PopupBridge } from './bridgeTypes';

const mayInvoke = createAllowList([
  'clipboard:copy-image',
  'desktop-session:get',
  'screen:start-capture',
  'quick-ask:hide',
  'quick-ask:send-message',
  'quick-ask:resize',
  'quick-ask:show-native-menu',
  'quick-ask:open-model-dropdown',
  'model-dropdown:select',
  'model-dropdown:dismiss',
  'model-dropdown:resize',
  'model-tooltip:show',
  'model-tooltip:hide',
  'model-tooltip:start-hide',
  'model-tooltip:cancel-hide',
  'model-tooltip:resize',
]);

const mayListen = createAllowList([
  'desktop-session:snapshot',
  'model-dropdown:set-current',
  'model-dropdown:selected',
  'model-tooltip:set-content',
]);

/** The bridge of Quick Ask, the model picker and the model tooltip. */
export function createPopupBridge(link: BridgeLink): PopupBridge {
  return {
    getPlatform: () => process.platform as DesktopPlatform,
    copyImageToClipboard: (buffer) => link.invoke('clipboard:copy-image', { buffer }),
    invoke: (channel, ...args) =>
      mayInvoke(channel)
        ? link.invoke(channel, ...args)
        : Promise.reject(new Error(`IPC channel "${channel}" is not available to auxiliary windows`)),
    on: (channel, callback) => (mayListen(channel) ? link.on(channel, callback) : () => {}),
    send: () => {},
  };
}

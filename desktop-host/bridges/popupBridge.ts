import type { PopupBridge } from '../../common/bridge/bridgeTypes';
import type { ChannelLink, PopupCalls, PopupEvents } from '../../common/bridge/channels';
import type { DesktopPlatform } from '../../common/bridge/payloads';
import { createAllowList } from './allowList';

export const POPUP_CALLS: Record<keyof PopupCalls, true> = {
  'clipboard:copy-image': true,
  'desktop-session:get': true,
  'screen:start-capture': true,
  'quick-ask:hide': true,
  'quick-ask:get-draft': true,
  'quick-ask:keep-draft': true,
  'quick-ask:send-message': true,
  'quick-ask:resize': true,
  'quick-ask:show-native-menu': true,
  'quick-ask:open-model-dropdown': true,
  'model-dropdown:select': true,
  'model-dropdown:dismiss': true,
  'model-dropdown:resize': true,
  'model-tooltip:show': true,
  'model-tooltip:hide': true,
  'model-tooltip:start-hide': true,
  'model-tooltip:cancel-hide': true,
  'model-tooltip:resize': true,
};

export const POPUP_EVENTS: Record<keyof PopupEvents, true> = {
  'desktop-session:snapshot': true,
  'model-dropdown:set-current': true,
  'model-dropdown:selected': true,
  'model-tooltip:set-content': true,
};

const mayInvoke = createAllowList(POPUP_CALLS);
const mayListen = createAllowList(POPUP_EVENTS);

/** The bridge of Quick Ask, the model picker and the model tooltip. */
export function createPopupBridge(link: ChannelLink): PopupBridge {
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

import type { MascotBridge } from '../../common/bridge/bridgeTypes';
import type { ChannelLink } from '../../common/bridge/channels';
import type { DesktopPlatform } from '../../common/bridge/payloads';

/** The mascot can use only these channels, because no member of its bridge takes the name of a channel. */
export function createMascotBridge(link: ChannelLink): MascotBridge {
  return {
    getPlatform: () => process.platform as DesktopPlatform,
    getActivity: () => link.invoke('desktop-zibbo:get-activity'),
    onActivity: (callback) => link.on('desktop-zibbo:activity-changed', (activity) => callback(activity)),
    getLayout: () => link.invoke('desktop-zibbo:get-layout'),
    onLayout: (callback) => link.on('desktop-zibbo:layout-changed', (layout) => callback(layout)),
    isUserAway: () => link.invoke('desktop-zibbo:is-user-away'),
    onPointerSample: (callback) => link.on('desktop-zibbo:pointer-sample', (sample) => callback(sample)),
    onTheme: (callback) => link.on('desktop-zibbo:theme-changed', (theme) => callback(theme)),
    beginDrag: (point) => link.send('desktop-zibbo:drag-start', point),
    dragTo: (point) => link.send('desktop-zibbo:drag-move', point),
    endDrag: () => link.send('desktop-zibbo:drag-end'),
    setMousePassthrough: (ignoresMouse) => link.send('desktop-zibbo:set-mouse-passthrough', ignoresMouse),
    openActivity: (target) => link.invoke('desktop-zibbo:open-activity', target),
    stopActivity: (target) => link.invoke('desktop-zibbo:stop-activity', target),
    setQuickAskVisible: (isVisible) => link.invoke('desktop-zibbo:set-quick-ask-visible', isVisible),
    focusQuickAsk: () => link.invoke('desktop-zibbo:focus-quick-ask'),
    sendQuickAsk: (payload) => link.invoke('desktop-zibbo:send-quick-ask', payload),
    showContextMenu: (labels) => link.invoke('desktop-zibbo:show-context-menu', { labels }),
  };
}

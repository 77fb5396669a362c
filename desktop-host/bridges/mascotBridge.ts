import type { MascotBridge } from './bridgeTypes';
import type { HostChannels } from './hostChannels';

/** The mascot reaches only these channels: its bridge has no member that takes a channel's name. */
export function createMascotBridge(host: HostChannels): MascotBridge {
  return {
    getPlatform: () => host.platform,
    getActivity: () => host.invoke('desktop-zibbo:get-activity'),
    onActivity: (callback) => host.on('desktop-zibbo:activity-changed', (activity) => callback(activity)),
    getLayout: () => host.invoke('desktop-zibbo:get-layout'),
    onLayout: (callback) => host.on('desktop-zibbo:layout-changed', (layout) => callback(layout)),
    onPointerSample: (callback) => host.on('desktop-zibbo:pointer-sample', (sample) => callback(sample)),
    beginDrag: (point) => host.send('desktop-zibbo:drag-start', point),
    dragTo: (point) => host.send('desktop-zibbo:drag-move', point),
    endDrag: () => host.send('desktop-zibbo:drag-end'),
    setMousePassthrough: (ignoresMouse) => host.send('desktop-zibbo:set-mouse-passthrough', ignoresMouse),
    openActivity: (target) => host.invoke('desktop-zibbo:open-activity', target),
    stopActivity: (target) => host.invoke('desktop-zibbo:stop-activity', target),
    setQuickAskVisible: (isVisible) => host.invoke('desktop-zibbo:set-quick-ask-visible', isVisible),
    focusQuickAsk: () => host.invoke('desktop-zibbo:focus-quick-ask'),
    sendQuickAsk: (payload) => host.invoke('desktop-zibbo:send-quick-ask', payload),
    showContextMenu: (labels) => host.invoke('desktop-zibbo:show-context-menu', { labels }),
  };
}

import type { ScreenshotBridge } from '../../common/bridge/bridgeTypes';
import type { ChannelLink } from '../../common/bridge/channels';

/** The overlay of the screen capture hears and tells only this. */
export function createScreenshotBridge(link: ChannelLink): ScreenshotBridge {
  return {
    // It came with the page's own address, so that the page has loaded only once it has the picture.
    onScreenshotData: (callback) => callback(location.hash.slice(1)),
    onScreenshotLabels: (callback) => void link.on('screenshot:labels', (labels) => callback(labels)),
    sendSelection: (selection) => link.send('screenshot:selection', selection),
    downloadScreenshot: (dataUrl) => link.send('screenshot:download', dataUrl),
  };
}

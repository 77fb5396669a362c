import type { ScreenshotBridge } from '../../common/bridge/bridgeTypes';
import type { ChannelLink } from '../../common/bridge/channels';

/** The overlay of the screen capture can use only these channels. */
export function createScreenshotBridge(link: ChannelLink): ScreenshotBridge {
  return {
    // The screenshot's URL is in the hash of the page's own URL, so it is available as soon as the page loads.
    onScreenshotData: (callback) => callback(location.hash.slice(1)),
    onScreenshotLabels: (callback) => void link.on('screenshot:labels', (labels) => callback(labels)),
    onSaveFailed: (callback) => void link.on('screenshot:save-failed', (notice) => callback(notice)),
    sendSelection: (selection) => link.send('screenshot:selection', selection),
    downloadScreenshot: (dataUrl) => link.send('screenshot:download', dataUrl),
  };
}

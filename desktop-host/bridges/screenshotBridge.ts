import type { ScreenshotBridge } from './bridgeTypes';
import type { ChannelLink } from './channels';

/** The overlay of the screen capture hears and tells only this. */
export function createScreenshotBridge(link: ChannelLink): ScreenshotBridge {
  return {
    onScreenshotData: (callback) => void link.on('screenshot:data', (address) => callback(address)),
    onScreenshotLabels: (callback) => void link.on('screenshot:labels', (labels) => callback(labels)),
    sendSelection: (selection) => link.send('screenshot:selection', selection),
    downloadScreenshot: (dataUrl) => link.send('screenshot:download', dataUrl),
  };
}

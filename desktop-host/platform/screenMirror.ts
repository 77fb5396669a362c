import type { DevToolsSession } from './devTools';
import { Emitter } from './emitter';
import type { Display, PlatformScreen, ScreenPoint } from './platform';

export class ScreenMirror extends Emitter<{ changed: [] }> implements PlatformScreen {
  displays: readonly Display[] = [];

  async pointer(): Promise<ScreenPoint> {
    throw new Error('Not built yet');
  }

  async capture(): Promise<Buffer> {
    throw new Error('Not built yet');
  }

  async canShowTransparency(): Promise<boolean> {
    return false;
  }

  async refresh(browser: DevToolsSession): Promise<void> {
    const { screenInfos } = await browser.send('Emulation.getScreenInfos');
    const previous = JSON.stringify(this.displays);
    this.displays = screenInfos
      .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
      .map((info) => ({
        id: info.id,
        bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
        workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
        scaleFactor: info.devicePixelRatio,
      }));
    if (previous !== '[]' && previous !== JSON.stringify(this.displays)) this.emit('changed');
  }
}

import { guardWindowNavigation } from './navigation';
import type { WindowKind } from './windowKind';

export const mascotWindow: WindowKind = {
  bridge: 'mascot',
  partition: 'quorvanel-desktop-zibbo',

  create({ platform, trustedEntry }, pageOptions) {
    const window = platform.createWindow({
      ...pageOptions,
      kind: 'popup',
      isTransparent: true,
      width: 160,
      height: 160,
    });
    guardWindowNavigation(window, 'Desktop Zibbo', trustedEntry);
    // Otherwise the mascot's last image would stay on the screen.
    window.page.on('crashed', () => window.close());
    return window;
  },
};

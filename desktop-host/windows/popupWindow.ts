import type { WindowOptions } from '../platform/platform';
import { guardWindowNavigation } from './navigation';
import type { WindowKind } from './windowKind';

/** The shared definition of Quick Ask, the model picker and the model tooltip. `label` appears in the log. */
export function popupWindow(
  label: string,
  options: Pick<WindowOptions, 'kind' | 'width' | 'height' | 'cornerRadius'>,
): WindowKind {
  return {
    bridge: 'popup',
    partition: 'quorvanel-aux',
    create({ platform, trustedEntry }, pageOptions) {
      const window = platform.createWindow({ ...pageOptions, ...options });
      guardWindowNavigation(window, label, trustedEntry);
      // The user couldn't reload it. A new one is created when it is next needed.
      window.page.on('crashed', () => window.close());
      return window;
    },
  };
}

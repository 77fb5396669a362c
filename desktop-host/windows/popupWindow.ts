import type { WindowOptions } from '../platform/platform';
import { guardWindowNavigation } from './navigation';
import type { WindowKind } from './windowKind';

/** What Quick Ask, the model picker and the model tooltip have in common. The label is for the log. */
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
      // Nobody could reload it. Whoever needs the popup next makes a new one.
      window.page.on('crashed', () => window.close());
      return window;
    },
  };
}

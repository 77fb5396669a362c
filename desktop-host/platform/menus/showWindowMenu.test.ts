import { expect, test, vi } from 'vitest';
import type { PageTarget } from '../pageTargets';
import type { AppWindow, WindowMenus } from '../platform';
import { showWindowMenu } from './showWindowMenu';

test('no menu bar opens in a window that has lost the focus in the meantime', async () => {
  const window = { isFocused: true };
  const send = vi.fn();
  const menus = {
    getBar: async () => {
      window.isFocused = false;
      return [];
    },
  };
  await showWindowMenu(
    { window: window as AppWindow, target: { session: { send } } as unknown as PageTarget, isPopup: false },
    menus as unknown as WindowMenus,
    { type: 'bar', language: 'en' },
  );
  expect(send).not.toHaveBeenCalled();
});

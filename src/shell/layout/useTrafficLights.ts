import { useEffect } from 'react';
import { isMacPlatform } from '../../shortcuts/shortcutLabels';

// In px from the window's corner. The buttons of the window move with the sidebar's card.
const DOCKED = { x: 16, y: 16, controlsLeft: 92 };
const FLOATING = { x: 20, y: 21, controlsLeft: 96 };

/** Positions the window's buttons, which macOS draws over the page. Returns where the page's own controls can begin. */
export function useTrafficLights(isFloating: boolean): number {
  const { x, y, controlsLeft } = isFloating ? FLOATING : DOCKED;
  useEffect(() => {
    if (!isMacPlatform()) return;
    window.desktopBridge?.setTrafficLightPosition(x, y).catch(() => {
      // The buttons stay where they are, which is still usable.
    });
  }, [x, y]);
  return controlsLeft;
}

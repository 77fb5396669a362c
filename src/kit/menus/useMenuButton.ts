import { type MouseEvent, useState } from 'react';

/** For a button that opens a menu and closes it again: `menuButton` goes on the button, and `anchor` to the menu. */
export function useMenuButton() {
  /** Null while the menu is closed. */
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  return {
    anchor,
    close: () => setAnchor(null),
    menuButton: {
      'aria-haspopup': 'menu',
      'aria-expanded': anchor !== null,
      onClick: (event: MouseEvent<HTMLElement>) => setAnchor(anchor ? null : event.currentTarget),
    } as const,
  };
}

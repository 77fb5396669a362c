import { type MouseEvent, useState } from 'react';

/** For a button that opens and closes a menu: spread `menuButton` on the button, and pass `anchor` to the menu. */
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

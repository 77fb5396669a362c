export const OPEN_MENU = 'platform:open-menu';

/** A user's request for a menu. `language` is that of the page. "soon": the pointer moves over the page. */
export type MenuRequest = { language: string } & (
  | { type: 'soon' }
  /** `letter` is the first letter of the menu to open. */
  | { type: 'bar'; letter?: string }
  | { type: 'context'; x: number; y: number; isTextField: boolean; hasSelection: boolean; linkUrl: string | null }
);

/** The script for the start of a window's bridge. The menus themselves are sent to the page when they open. */
export const menuGesturesScript = `(${followMenuGestures})((request) => hostLink.send('${OPEN_MENU}', request));`;

/** Runs in the page. */
function followMenuGestures(open: (request: MenuRequest) => void): void {
  const language = () => document.documentElement.lang;
  const openBar = (letter?: string) => open({ type: 'bar', letter, language: language() });

  // Not `pointerover`, which also happens when the window appears below a resting pointer.
  addEventListener('pointermove', () => open({ type: 'soon', language: language() }), { capture: true, once: true });

  /** True while Alt is down and nothing else has happened since: desktops move windows with Alt and the mouse. */
  let isAltAlone = false;
  const forget = () => {
    isAltAlone = false;
  };
  /** The host presses the keys of a chosen command, and may do so late. Unlike the user's keys, they come without Alt. */
  const forgetUnlessLate = ({ altKey }: KeyboardEvent) => {
    if (altKey) forget();
  };
  for (const type of ['blur', 'pointerdown', 'pointermove', 'wheel']) addEventListener(type, forget, true);

  addEventListener(
    'keydown',
    (event) => {
      const { key, repeat, isTrusted, ctrlKey, shiftKey, metaKey, altKey } = event;
      const isPlain = isTrusted && !ctrlKey && !shiftKey && !metaKey;
      if (key !== 'Alt') forgetUnlessLate(event);
      else if (!repeat) isAltAlone = isPlain;
      const isForMenus = altKey ? /^\p{L}$/u.test(key) : key === 'F10';
      if (!isPlain || !isForMenus) return;
      // Runs after the page's own listeners, which may already use the key.
      setTimeout(() => {
        if (!event.defaultPrevented) openBar(altKey ? key : undefined);
      });
    },
    true,
  );
  addEventListener(
    'keyup',
    (event) => {
      if (event.key !== 'Alt') return forgetUnlessLate(event);
      if (isAltAlone) openBar();
      forget();
    },
    true,
  );

  // Replaces the browser's own menu, which is in the language of the system and has commands for browsers.
  addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const target = event.target as Element;
    const field = target.closest('input, textarea');
    open({
      type: 'context',
      language: language(),
      x: event.clientX,
      y: event.clientY,
      isTextField: field !== null || (target as HTMLElement).isContentEditable,
      hasSelection: String(getSelection()) !== '',
      linkUrl: target.closest<HTMLAnchorElement>('a[href^="http"]')?.href ?? null,
    });
  });
}

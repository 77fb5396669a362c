export const OPEN_MENU = 'platform:open-menu';

/** What the user wants a menu for. The language is that of the page. */
export type MenuRequest = { language: string } & (
  | { type: 'bar' }
  | { type: 'context'; x: number; y: number; isTextField: boolean; hasSelection: boolean; linkUrl: string | null }
);

/** Script text for the start of a window's bridge. The menus themselves come when they are wanted. */
export const menuGesturesScript = `(${followMenuGestures})((request) => hostLink.send('${OPEN_MENU}', request));`;

/** Runs in the page. */
function followMenuGestures(open: (request: MenuRequest) => void): void {
  const language = () => document.documentElement.lang;
  const openBar = () => open({ type: 'bar', language: language() });

  /** Alt is down, and nothing else has happened since. The desktop moves windows with Alt and the mouse. */
  let isAltAlone = false;
  const forget = () => {
    isAltAlone = false;
  };
  for (const type of ['blur', 'pointerdown', 'pointermove', 'wheel']) addEventListener(type, forget, true);

  addEventListener(
    'keydown',
    (event) => {
      const { key, repeat, isTrusted, ctrlKey, shiftKey, metaKey, altKey } = event;
      const isPlain = isTrusted && !ctrlKey && !shiftKey && !metaKey;
      if (!repeat || key !== 'Alt') isAltAlone = isPlain && key === 'Alt';
      if (key !== 'F10' || !isPlain || altKey) return;
      // The page may have given the key a meaning of its own.
      setTimeout(() => {
        if (!event.defaultPrevented) openBar();
      });
    },
    true,
  );
  addEventListener(
    'keyup',
    ({ key }) => {
      if (isAltAlone && key === 'Alt') openBar();
      forget();
    },
    true,
  );

  // The browser's own menu speaks the language of the system, and offers what a browser does.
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

import type { BridgeLink } from './platform';

export const VISIBILITY_EVENT = 'platform:visibility';

/**
 * The script for the start of a window's bridge. It makes `document.hidden` true while the window is hidden, because
 * the browser considers the pages of hidden windows visible.
 */
export const visibilityScript = `(${followVisibility})(hostLink, '${VISIBILITY_EVENT}');`;

/** Runs in the page. */
function followVisibility(hostLink: BridgeLink, eventName: string): void {
  const browserState = Object.getOwnPropertyDescriptor(Document.prototype, 'visibilityState');
  let isWindowHidden = false;
  const visibilityState = () => (isWindowHidden ? 'hidden' : browserState?.get?.call(document));
  Object.defineProperties(document, {
    visibilityState: { get: visibilityState, configurable: true },
    hidden: { get: () => visibilityState() === 'hidden', configurable: true },
  });

  hostLink.on(eventName, (isHidden: boolean) => {
    if (isHidden === isWindowHidden) return;
    isWindowHidden = isHidden;
    // A blinking caret would keep the hidden window painting.
    document.documentElement.style.setProperty('caret-animation', isHidden ? 'manual' : '');
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  });
}

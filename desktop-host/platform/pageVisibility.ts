import type { BridgeLink } from './platform';

export const VISIBILITY_EVENT = 'platform:visibility';

/** Script text for the start of a window's bridge. The browser takes the page of a withdrawn window for visible. */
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
    // The caret would go on blinking, and have the window drawn for nobody.
    document.documentElement.style.setProperty('caret-animation', isHidden ? 'manual' : '');
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  });
}

import { BROWSER_KEYS, DEVELOPER_KEYS } from '../../common/browserKeys';
import { isBrowserKey } from '../../common/isBrowserKey';
import { isTextField } from '../kit/isTextField';
import { pressedKeys, shortcutSignature } from '../shortcuts/shortcutKeys';

const FOR_DEVELOPERS = new Set(DEVELOPER_KEYS.map(shortcutSignature));
const BLOCKED = new Set([...BROWSER_KEYS, ...DEVELOPER_KEYS].map(shortcutSignature));
const CLOSE = shortcutSignature({ key: 'w', mod: true });

/**
 * Blocks keys that are useful only in a browser. The app's own shortcuts with the same keys still work. `windowName` is
 * that of a small window, where the browser gets only the keys that edit text.
 */
export function dropBrowserKeys(windowName: string | null): void {
  window.addEventListener('keydown', (event) => {
    const signature = shortcutSignature(pressedKeys(event));
    // Keeps the developer tools reachable in development.
    if (import.meta.env.DEV && FOR_DEVELOPERS.has(signature)) return;
    if (windowName === 'quick-ask' && signature === CLOSE) return;
    if (windowName === null ? BLOCKED.has(signature) : isBrowserKey(event, isTextField(event.target))) {
      event.preventDefault();
    }
  });
}

import { randomBytes } from 'node:crypto';
import { BROWSER_KEYS, DEVELOPER_KEYS } from '../../common/browserKeys';
import { FRAME_KEYDOWN } from '../../common/frameKeydown';
import { latinKey } from '../../common/latinKey';

/**
 * Marks the messages with keys. The page in a frame can send messages to the window, too, but can't find out this name,
 * because the script that uses it is isolated from the page.
 */
const SECRET_NAME = `keys_${randomBytes(16).toString('hex')}`;

/**
 * The script for sandboxed frames, to run in a world of its own. It sends the window the keys that the user presses, so
 * that the window's shortcuts also work there. The page in the frame may use a key first, but can't press any. The
 * browser doesn't run it in frames that allow no scripts.
 */
export const frameKeysScript = `(${sendKeys})('${SECRET_NAME}', ${JSON.stringify([...BROWSER_KEYS, ...DEVELOPER_KEYS])}, ${latinKey});`;

/** The script for the page of the window. */
export const windowKeysScript = `(${receiveKeys})('${SECRET_NAME}', '${FRAME_KEYDOWN}');`;

function sendKeys(secretName: string, browserKeys: typeof BROWSER_KEYS, nameOf: typeof latinKey): void {
  if (origin !== 'null') return; // not sandboxed: the window's page, or the PDF viewer, which uses most keys itself
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, code, ctrlKey, metaKey, shiftKey, altKey, target } = event;
    if (!event.isTrusted || event.defaultPrevented || event.isComposing) return;
    const hasMod = ctrlKey || metaKey;
    const name = nameOf(event).toLowerCase();
    // In an editor, these format text.
    if (hasMod && /^[biu]$/.test(name) && (target as HTMLElement).isContentEditable) return;
    const isForBrowser = browserKeys.some(
      (it) => it.key.toLowerCase() === name && (it.mod ?? false) === hasMod && (it.shift ?? false) === shiftKey,
    );
    if (isForBrowser) event.preventDefault();
    if (!hasMod && !altKey) return;
    const modifierAltGraph = event.getModifierState('AltGraph');
    const keys = { key, code, ctrlKey, metaKey, shiftKey, altKey, modifierAltGraph };
    top?.postMessage({ [secretName]: keys }, '*');
  };
  // Runs after the page's own listeners, which may dispatch events while they handle a key.
  const runLast = ({ isTrusted }: Event) => {
    if (!isTrusted) return;
    removeEventListener('keydown', onKeyDown);
    addEventListener('keydown', onKeyDown);
  };
  const follow = () => addEventListener('keydown', runLast, true);
  follow();
  // `document.open` removes all listeners.
  new MutationObserver(follow).observe(document, { childList: true });
}

function receiveKeys(secretName: string, eventName: string): void {
  addEventListener('message', ({ data }) => {
    const keys = data?.[secretName];
    if (keys) dispatchEvent(new KeyboardEvent(eventName, { ...keys, cancelable: true }));
  });
}

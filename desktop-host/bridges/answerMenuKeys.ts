import type { ChannelLink } from '../../common/bridge/channels';
import { latinKey } from '../../common/latinKey';

/** The window has no menu bar, so the keys of its menus are answered here. The browser itself has all others. */
export function answerMenuKeys(link: ChannelLink): void {
  addEventListener('keydown', (event) => {
    const isMenuKey = event.ctrlKey && !event.altKey && !event.shiftKey && !event.metaKey;
    // Only the user's own keys count, and the page may want them for itself.
    if (!isMenuKey || !event.isTrusted || event.defaultPrevented) return;
    const key = latinKey(event).toLowerCase();
    if (key === 'q') link.send('app:quit');
    if (key === 'm') link.send('window:minimize');
  });
}

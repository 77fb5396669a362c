import type { ChannelLink } from '../../common/bridge/channels';
import { latinKey } from '../../common/latinKey';

/** The keys of the window's menus that the browser doesn't answer by itself. */
export function answerMenuKeys(link: ChannelLink): void {
  addEventListener('keydown', (event) => {
    const isMenuKey = event.ctrlKey && !event.altKey && !event.shiftKey && !event.metaKey;
    if (!isMenuKey || !event.isTrusted) return;
    const key = latinKey(event).toLowerCase();
    // The user may have given the keys to something in the page, which hears of them later.
    setTimeout(() => {
      if (event.defaultPrevented) return;
      if (key === 'q') link.send('app:quit');
      if (key === 'm') link.send('window:minimize');
    });
  });
}

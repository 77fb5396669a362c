import type { ChannelLink } from '../../common/bridge/channels';
import { FRAME_KEYDOWN } from '../../common/frameKeydown';
import { latinKey } from '../../common/latinKey';

/** Handles the shortcuts of the window's menus that the browser doesn't handle itself. */
export function answerMenuKeys(link: ChannelLink): void {
  const onKeyDown = (event: KeyboardEvent) => {
    const isMenuKey = event.ctrlKey && !event.altKey && !event.shiftKey && !event.metaKey;
    if (!isMenuKey) return;
    const key = latinKey(event).toLowerCase();
    // The page may use these keys itself, and its listeners run later.
    setTimeout(() => {
      if (event.defaultPrevented) return;
      if (key === 'q') link.send('app:quit');
      if (key === 'm') link.send('window:minimize');
    });
  };
  for (const type of ['keydown', FRAME_KEYDOWN] as const) addEventListener(type, onKeyDown);
}

import type { ChannelLink } from './channels';

/** The window has no menu bar, so the keys of its menus are answered here. The browser itself has all others. */
export function answerMenuKeys(link: ChannelLink): void {
  addEventListener('keydown', (event) => {
    const isMenuKey = event.ctrlKey && !event.altKey && !event.shiftKey && !event.metaKey;
    // Only the user's own keys count, and the page may want them for itself.
    if (!isMenuKey || !event.isTrusted || event.defaultPrevented) return;
    // A Russian or Greek keyboard sends its own letters. What counts is the Latin one on the same key.
    const key = event.key > '~' ? event.code.replace('Key', '') : event.key.toUpperCase();
    if (key === 'Q') link.send('app:quit');
    if (key === 'M') link.send('window:minimize');
  });
}

import { setTimeout } from 'node:timers/promises';
import x11, { type XEvent } from 'x11';
import type { XDisplay } from '../xDisplay';

/** Timeout for the desktop to report the mouse. After it, the last position counts. */
const REPORT_LIMIT_MS = 300;

/**
 * Makes the X server notice where the mouse is. Under Wayland, the desktop reports it only on X11 windows, so this covers
 * the screen with a transparent one for a moment.
 */
export async function noticePointer(display: XDisplay): Promise<void> {
  const { client, root } = display;
  const screen = await display.area(root);
  const cover = display.createTransparentWindow({ overrideRedirect: true, eventMask: x11.eventMask.PointerMotion });
  let receive!: (event: XEvent) => void;
  const reported = new Promise<void>((resolve) => {
    receive = ({ name, wid }) => {
      if (name === 'MotionNotify' && wid === cover) resolve();
    };
  });
  client.on('event', receive);
  // Without the last row, because GNOME hides its panel when a window covers a whole display.
  if (screen) display.configure(cover, { ...screen, height: screen.height - 1 });
  display.map(cover);
  await Promise.race([reported, setTimeout(REPORT_LIMIT_MS, undefined, { ref: false })]);
  client.off('event', receive);
  client.DestroyWindow(cover);
}

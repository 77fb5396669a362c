/**
 * The name of an event of the main window. Like `keydown`, but for keys that the user has pressed in a frame with
 * another page, if that page doesn't use them.
 */
export const FRAME_KEYDOWN = 'quorvanel:frame-keydown';

declare global {
  interface WindowEventMap {
    [FRAME_KEYDOWN]: KeyboardEvent;
  }
}

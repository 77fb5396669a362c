const WINDOW_GAP = 28;
const COMPOSER_GAP = 16;

/** Returns the distance between a toast and the bottom of the window, in px. The toast never covers the composer. */
export function toastBottomOffset(windowHeight: number | undefined, composerTop: number | undefined): number {
  if (!windowHeight || composerTop === undefined || !(composerTop >= 0 && composerTop < windowHeight)) {
    return WINDOW_GAP;
  }
  return Math.max(WINDOW_GAP, Math.ceil(windowHeight - composerTop + COMPOSER_GAP));
}

const WINDOW_GAP = 28;
const COMPOSER_GAP = 16;

/** How far a toast stands from the foot of the window, in px: clear of the composer when there is one on screen. */
export function toastBottomOffset(windowHeight: number | undefined, composerTop: number | undefined): number {
  if (!windowHeight || composerTop === undefined || !(composerTop >= 0 && composerTop < windowHeight)) {
    return WINDOW_GAP;
  }
  return Math.max(WINDOW_GAP, Math.ceil(windowHeight - composerTop + COMPOSER_GAP));
}

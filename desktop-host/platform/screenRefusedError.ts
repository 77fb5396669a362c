/** The user has told the desktop to give programs no picture of the screen. It will ask again the next time. */
export class ScreenRefusedError extends Error {
  override name = 'ScreenRefusedError';
}

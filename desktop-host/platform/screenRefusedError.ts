/** The user doesn't allow programs to capture the screen. The desktop will ask again the next time. */
export class ScreenRefusedError extends Error {
  override name = 'ScreenRefusedError';
}

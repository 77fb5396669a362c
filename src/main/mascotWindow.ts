import { showLastTheme, watchSystemTheme } from '../foundation/theme';

export { MascotWindow as Root } from '../windows/mascot/MascotWindow';

/** The mascot knows nothing of the settings, so its bar and bubble look like the desktop. */
export function start(): void {
  watchSystemTheme(showLastTheme);
}

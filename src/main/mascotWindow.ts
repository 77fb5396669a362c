import { showLastTheme, showTheme, watchSystemTheme } from '../foundation/appSettings/theme';

export { DesktopZibboWindow as Root } from '../windows/mascot/DesktopZibboWindow';

/** The mascot's bar and bubble have the same theme as the main window. */
export function start(): void {
  watchSystemTheme(showLastTheme);
  window.desktopZibboAPI?.onTheme(showTheme);
}

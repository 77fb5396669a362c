export const Root = () => null;

/** The page has only the styles. The host draws the menus of the popups in it. */
export function start(): void {
  document.title = 'Quorvanel';
}

const REST_AFTER_MS = 10_000;

/**
 * Stops the caret from blinking some time after the last key or click, as desktops do. Otherwise the browser would draw
 * an idle window twice a second.
 */
export function restCaret(): void {
  let timer: number | undefined;
  let resting: HTMLElement | null = null;
  function wake() {
    resting?.style.removeProperty('caret-animation');
    resting = null;
    clearTimeout(timer);
    timer = window.setTimeout(() => {
      // Set on the parent, from which the field inherits it. Editors revert changes to their own element.
      resting = document.activeElement?.parentElement ?? null;
      resting?.style.setProperty('caret-animation', 'manual');
    }, REST_AFTER_MS);
  }
  for (const type of ['keydown', 'mousedown', 'focusin']) window.addEventListener(type, wake, true);
}

const REST_AFTER_MS = 10_000;

/**
 * Lets the caret stop blinking some time after the last key or click, as desktops do. In a window where nothing else moves,
 * it would make the browser draw twice a second for as long as the window is in view.
 */
export function restCaret(): void {
  let timer: number | undefined;
  let resting: HTMLElement | null = null;
  function wake() {
    resting?.style.removeProperty('caret-animation');
    resting = null;
    clearTimeout(timer);
    timer = window.setTimeout(() => {
      // The field inherits it. Editors undo what others change in their own element.
      resting = document.activeElement?.parentElement ?? null;
      resting?.style.setProperty('caret-animation', 'manual');
    }, REST_AFTER_MS);
  }
  for (const type of ['keydown', 'mousedown', 'focusin']) window.addEventListener(type, wake, true);
}

const CONTROLS = 'button, a, input, [role^="menuitem"]';

/**
 * The second half of a double click belongs to what was under the first. Where that has made room for something else,
 * as "New note" does for the tools of the note, nobody meant to press there.
 */
export function dropStrayClicks(): void {
  let pressed: Element | null = null;
  function dropStray(event: MouseEvent) {
    const control = event.target instanceof Element ? event.target.closest(CONTROLS) : null;
    if (event.detail < 2) {
      pressed = control;
    } else if (control && control !== pressed) {
      event.preventDefault();
      event.stopPropagation();
    }
  }
  // The button would take the focus as it goes down.
  window.addEventListener('mousedown', dropStray, true);
  window.addEventListener('click', dropStray, true);
}

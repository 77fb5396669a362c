const CONTROLS = 'button, a, input, [role^="menuitem"]';

/**
 * Ignores the second half of a double click if it hits another control than the first half. For example, "New note" is
 * replaced by the tools of the note, which the user didn't mean to press.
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
  // `mousedown` is blocked as well, because it would move the focus to the new control.
  window.addEventListener('mousedown', dropStray, true);
  window.addEventListener('click', dropStray, true);
}

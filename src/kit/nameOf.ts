/** Returns the accessible name of a control, without the parts of its text that are hidden from screen readers. */
export function nameOf(control: Element): string {
  if (control.ariaLabel) return control.ariaLabel;
  const copy = control.cloneNode(true) as Element;
  for (const hidden of copy.querySelectorAll('[aria-hidden="true"]')) hidden.remove();
  return copy.textContent?.trim() ?? '';
}

import { callInPage } from '../callInPage';
import type { PageTarget } from '../pageTargets';
import type { MenuItem } from '../platform';

/**
 * Shows a menu with a hidden list field in the page. The browser draws the lists of such fields as separate windows,
 * which can extend beyond a small window, and handle keys, mouse and screen edges. `x` and `y` are relative to the
 * page.
 */
export function showPageMenu(page: PageTarget, items: MenuItem[], x: number, y: number): Promise<number | null> {
  return callInPage(page, openField, items, x, y);
}

/** Runs in the page. */
async function openField(items: MenuItem[], x: number, y: number): Promise<number | null> {
  const field = document.createElement('select');
  const left = Math.min(Math.max(x, 0), innerWidth - 1);
  const top = Math.min(Math.max(y, 0), innerHeight - 1);
  field.style.cssText = `position:fixed;left:${left}px;top:${top}px;width:1px;height:1px;opacity:0;border:0;padding:0;font:14px system-ui`;
  field.ariaHidden = 'true';
  field.tabIndex = -1;
  let group: HTMLElement = field;
  for (const [index, item] of items.entries()) {
    if (item.isAfterLine) field.append(document.createElement('hr'));
    if (!item.group) group = field;
    else if ((group as HTMLOptGroupElement).label !== item.group) {
      group = document.createElement('optgroup');
      (group as HTMLOptGroupElement).label = item.group;
      field.append(group);
    }
    group.append(new Option(`${item.isChecked ? '✓' : '\u2003'} ${item.label}`, String(index)));
  }
  document.body.append(field);
  field.selectedIndex = -1;

  const chosen = new Promise<number>((resolve) => {
    // Not `input`: that also comes when Escape closes the list after an arrow key.
    field.onclick = () => resolve(Number(field.value));
  });
  const closed = new Promise<null>((resolve) => {
    const timer = setInterval(() => {
      if (field.matches(':open')) return;
      clearInterval(timer);
      setTimeout(resolve, 50, null); // the choice is reported a moment after the list has closed
    }, 50);
  });
  field.showPicker();
  const answer = await Promise.race([chosen, closed]);
  field.remove();
  return answer;
}

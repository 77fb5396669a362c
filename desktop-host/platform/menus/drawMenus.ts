import type { MenuClasses } from '../platform';

export interface DrawnMenu {
  title: string;
  /** Null: a line. */
  rows: ({ label: string; shortcut?: string } | null)[];
}

/**
 * Draws a menu bar at the top of the page, or, at a place, the one menu without its title. Answers the numbers of the
 * chosen menu and row.
 *
 * Runs in the page, from its source text, so it uses nothing from this file. The page keeps the focus, as under a menu of
 * the desktop: the commands are for the field that has it.
 */
export function drawMenus(
  menus: DrawnMenu[],
  place: { x: number; y: number } | null,
  classes: MenuClasses,
): Promise<[menu: number, row: number] | null> {
  const MARGIN = 4;

  function add(parent: Element, role: string, className = '', text = ''): HTMLElement {
    const element = document.createElement('div');
    element.role = role;
    element.className = className;
    element.textContent = text;
    parent.append(element);
    return element;
  }

  const layer = add(document.body, 'presentation');
  layer.popover = 'manual'; // above all that the page shows
  layer.style.cssText =
    'position:fixed;inset:0;width:auto;height:auto;margin:0;padding:0;border:0;overflow:hidden;background:none;color:inherit';
  const bar = place ? null : add(layer, 'menubar', classes.bar);
  const titles = bar ? menus.map(({ title }) => add(bar, 'menuitem', classes.row, title)) : [];
  // Without the focus, a screen reader has to be told.
  const spoken = add(layer, 'status');
  spoken.style.cssText = 'position:absolute;clip-path:inset(50%);white-space:nowrap';

  let menuIndex = 0;
  let list: HTMLElement | null = null;
  /** Of the open list; null: a line. */
  let rows: (HTMLElement | null)[] = [];
  let rowIndex = -1;

  function mark(elements: (HTMLElement | null)[], marked: number): void {
    for (const [index, element] of elements.entries()) {
      element?.classList.toggle(classes.highlighted, index === marked);
    }
    spoken.textContent = elements[marked]?.textContent ?? spoken.textContent;
  }

  function goToRow(index: number): void {
    rowIndex = index;
    mark(rows, index);
  }

  /** To the next row in a direction, from the last one back to the first. */
  function stepRow(from: number, step: 1 | -1): void {
    let index = from;
    do index = (index + step + rows.length) % rows.length;
    while (!rows[index]);
    goToRow(index);
  }

  function goToMenu(index: number, isOpen: boolean): void {
    menuIndex = (index + menus.length) % menus.length;
    list?.remove();
    list = null;
    rows = [];
    rowIndex = -1;
    mark(titles, menuIndex);
    if (isOpen) openList();
  }

  function openList(): void {
    const opened = add(layer, 'menu', classes.list);
    list = opened;
    opened.style.cssText = 'position:absolute;min-width:200px';
    rows = (menus[menuIndex]?.rows ?? []).map((row) => {
      if (!row) {
        add(opened, 'separator', classes.line);
        return null;
      }
      const element = add(opened, 'menuitem', classes.row);
      add(element, 'presentation', classes.label, row.label);
      if (row.shortcut) add(element, 'presentation', classes.shortcut, ` ${row.shortcut}`);
      return element;
    });
    const title = titles[menuIndex]?.getBoundingClientRect();
    const { x, y } = place ?? { x: title?.left ?? 0, y: (title?.bottom ?? 0) + MARGIN };
    const { offsetWidth, offsetHeight } = opened;
    // Above the pointer where there is no room below it.
    const top = y + offsetHeight + MARGIN <= innerHeight ? y : Math.max(y - offsetHeight, MARGIN);
    const left = Math.max(Math.min(x, innerWidth - offsetWidth - MARGIN), MARGIN);
    Object.assign(opened.style, { left: `${left}px`, top: `${top}px` });
  }

  return new Promise((resolve) => {
    const listening = new AbortController();
    const { signal } = listening;

    function end(answer: [number, number] | null): void {
      listening.abort();
      layer.remove();
      resolve(answer);
    }

    /** Goes to the next entry that begins with the letter, and opens or chooses it when it is the only one. */
    function pickByLetter(letter: string): void {
      const entries = list ? rows : titles;
      const isMatch = (entry: HTMLElement | null) =>
        entry?.textContent?.slice(0, 1).localeCompare(letter, undefined, { sensitivity: 'base' }) === 0;
      const matches = entries.flatMap((entry, index) => (isMatch(entry) ? [index] : []));
      const current = list ? rowIndex : menuIndex;
      const next = matches.find((index) => index > current) ?? matches[0];
      if (next === undefined) return;
      if (!list) {
        goToMenu(next, matches.length === 1);
        if (list) stepRow(-1, 1);
      } else if (matches.length === 1) end([menuIndex, next]);
      else goToRow(next);
    }

    function pressKey(key: string): void {
      if (key === 'F10' || key === 'Tab') end(null);
      else if (key === 'Escape') {
        if (bar && list) goToMenu(menuIndex, false);
        else end(null);
      } else if (bar && (key === 'ArrowLeft' || key === 'ArrowRight')) {
        goToMenu(menuIndex + (key === 'ArrowRight' ? 1 : -1), list !== null);
        if (list) stepRow(-1, 1);
      } else if (!list && ['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(key)) {
        openList();
        if (key === 'ArrowUp') stepRow(0, -1);
        else stepRow(-1, 1);
      } else if (key === 'ArrowDown') stepRow(rowIndex, 1);
      else if (key === 'ArrowUp') stepRow(Math.max(rowIndex, 0), -1);
      else if (key === 'Home') stepRow(-1, 1);
      else if (key === 'End') stepRow(0, -1);
      else if (key === 'Enter' || key === ' ') {
        if (rows[rowIndex]) end([menuIndex, rowIndex]);
      } else if ([...key].length === 1) pickByLetter(key);
    }

    function listen<Type extends keyof WindowEventMap>(type: Type, listener: (event: WindowEventMap[Type]) => void) {
      addEventListener(type, listener, { signal, capture: true });
    }
    // The keys are for the menu alone.
    for (const type of ['keydown', 'keyup', 'keypress'] as const) {
      listen(type, (event) => {
        event.preventDefault();
        event.stopImmediatePropagation();
        if (type === 'keydown') {
          // The mouse rests where it is, and its row would stay marked as well.
          if (list) list.style.pointerEvents = 'none';
          pressKey(event.key);
        } else if (type === 'keyup' && event.key === 'Alt') end(null);
      });
    }
    listen('blur', ({ target }) => {
      if (target === window) end(null);
    });
    listen('resize', () => end(null));

    /** Rows are chosen where the button is let go, also when it was pressed on a title. */
    let isPressed = false;
    let isPressedOutside = false;
    const find = (elements: (HTMLElement | null)[], { target }: Event) =>
      elements.findIndex((element) => element?.contains(target as Node));
    const onLayer: Partial<Record<keyof GlobalEventHandlersEventMap, (event: Event) => void>> = {
      mousedown(event) {
        event.preventDefault(); // it would take the focus from the field
        const title = find(titles, event);
        isPressed = true;
        isPressedOutside = title < 0 && !list?.contains(event.target as Node);
        if (title >= 0) goToMenu(title, !list || title !== menuIndex);
      },
      mousemove(event) {
        if (list) list.style.pointerEvents = '';
        const title = find(titles, event);
        if (title >= 0 && title !== menuIndex) goToMenu(title, list !== null);
        const row = find(rows, event);
        if (list && row !== rowIndex) goToRow(row);
      },
      mouseup(event) {
        const row = find(rows, event);
        if (isPressedOutside) end(null);
        else if (isPressed && row >= 0) end([menuIndex, row]);
        isPressed = false;
      },
      contextmenu: (event) => event.preventDefault(),
    };
    for (const type of ['pointerdown', 'pointermove', 'pointerup', 'click'] as const) onLayer[type] = () => {};
    for (const [type, listener] of Object.entries(onLayer)) {
      layer.addEventListener(type, (event) => {
        event.stopPropagation();
        listener(event);
      });
    }

    layer.showPopover();
    goToMenu(0, place !== null);
  });
}

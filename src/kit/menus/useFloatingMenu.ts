import { autoUpdate } from '@floating-ui/dom';
import {
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import { keepTabInside, rememberFocus, tabStopsIn } from '../dialogs/focusInside';
import { ignoreHeldPress } from '../ignoreHeldPress';
import { useEscapeKey } from '../useEscapeKey';
import { type MenuPlacement, placeMenu } from './placeMenu';

/** Letters typed within this time belong to one word. */
const WORD_PAUSE_MS = 600;

/** Controls that do something of their own with the arrow keys. */
const USES_ARROWS =
  'textarea, select, [contenteditable="true"], input:is([type="range"], [type="number"], [type="radio"])';

/** An element, or a point in viewport pixels, such as that of a right click. */
type MenuAnchor = Element | { x: number; y: number };

export interface FloatingMenuOptions extends MenuPlacement {
  anchor: MenuAnchor | null | undefined;
  /** The menu asks to be closed; the caller unmounts it. */
  onClose: () => void;
  /** For a submenu that does not close alone on Escape. */
  onEscape?: () => void;
  /** For a submenu: the left arrow key. */
  onBack?: () => void;
  /** False for a list that belongs to a text field: the focus and the keys stay there. */
  takesFocus?: boolean;
  /** Tab leaves the menu instead of going round in it. */
  isLeftByTab?: boolean;
  onPlaced?: (side: 'bottom' | 'top' | 'left' | 'right') => void;
}

/**
 * Everything that opens beside a control is placed here, stays in view here and gets its keys here. Spread the answer
 * on an element with `position: fixed` in the document body. Its rows are what Tab would reach, or its options.
 */
export function useFloatingMenu({
  anchor,
  onClose,
  onEscape = onClose,
  onBack,
  takesFocus = true,
  isLeftByTab = false,
  onPlaced,
  ...placement
}: FloatingMenuOptions) {
  const menu = useRef<HTMLDivElement>(null);
  usePlace(menu, anchor, placement, onPlaced);
  useEscapeKey(onEscape);
  useOutsidePress(menu, takesFocus ? anchor : null, onClose);
  useFocusEntry(menu, anchor, takesFocus);
  const findRow = useRowSearch();

  function onKeyDown(event: KeyboardEvent<HTMLDivElement>) {
    const { currentTarget, key, target } = event;
    // The keys of a submenu bubble to here as well.
    if (event.defaultPrevented || !currentTarget.contains(target as Node)) return;
    if (key === 'Tab') {
      // The focus returns to the trigger, from where the browser moves it on.
      if (isLeftByTab) onClose();
      else keepTabInside(event, currentTarget);
      return;
    }
    if ((target as Element).matches(USES_ARROWS)) return;
    const isInField = target instanceof HTMLInputElement;
    if (isInField && key !== 'ArrowDown' && key !== 'ArrowUp') return;

    const rows = rowsIn(currentTarget);
    const focused = rows.indexOf(document.activeElement as HTMLElement);
    // Whoever opened the menu with the pointer begins where they are, too.
    const start = focused < 0 && (key === 'ArrowDown' || key === 'ArrowUp') ? chosenRowIn(currentTarget) : null;
    const next = start ?? rows[nextRow(key, focused, rows.length) ?? -1] ?? findRow(event, rows, focused);
    if (next) next.focus();
    else if (key === 'ArrowLeft' && onBack) onBack();
    else if (key === 'ArrowRight' && rows[focused]?.ariaHasPopup) rows[focused].click();
    else return;
    event.preventDefault();
  }

  return {
    ref: menu,
    tabIndex: -1,
    onKeyDownCapture: ignoreHeldPress,
    onKeyDown: takesFocus ? onKeyDown : undefined,
    // What lies around the trigger may keep the focus where it is; a field of the menu has to get it.
    onMouseDown: (event: MouseEvent) => event.stopPropagation(),
  };
}

/** Where a key leads in a list of rows, round at both ends; null when it leads nowhere. */
export function nextRow(key: string, current: number, count: number): number | null {
  if (count === 0) return null;
  if (key === 'ArrowDown') return (current + 1) % count;
  if (key === 'ArrowUp') return (Math.max(current, 0) + count - 1) % count;
  if (key === 'Home') return 0;
  return key === 'End' ? count - 1 : null;
}

/** Places a floating element as long as it is there: also when its anchor moves or its content grows. */
export function usePlace(
  floating: RefObject<HTMLElement | null>,
  anchor: MenuAnchor | null | undefined,
  placement: MenuPlacement,
  onPlaced?: FloatingMenuOptions['onPlaced'],
): void {
  const [x, y] = anchor && !(anchor instanceof Element) ? [anchor.x, anchor.y] : [];
  const element = anchor instanceof Element ? anchor : null;
  const place = useEffectEvent(async (from: Parameters<typeof placeMenu>[0], menu: HTMLElement) => {
    // An anchor that was drawn anew has no place any more.
    if (element && !element.isConnected) return;
    const side = await placeMenu(from, menu, placement);
    onPlaced?.(side);
  });

  useLayoutEffect(() => {
    const menu = floating.current;
    const from =
      element ?? (x !== undefined && y !== undefined && { getBoundingClientRect: () => new DOMRect(x, y, 0, 0) });
    if (!menu || !from) return;
    if (element) anchorOf.set(menu, element);
    return autoUpdate(from, menu, () => void place(from, menu));
  }, [floating, element, x, y]);
}

const anchorOf = new WeakMap<Element, Element>();

/** A submenu hangs from a row of its menu but stands beside it in the document. */
function hangsFrom(menu: Element | null, target: EventTarget | null): boolean {
  let element = target instanceof Element ? target : null;
  while (element && element !== menu) element = anchorOf.get(element) ?? element.parentElement;
  return element !== null;
}

/** A press on the trigger does not count: its own click handler opens and closes the menu. */
function useOutsidePress(
  menu: RefObject<HTMLElement | null>,
  anchor: MenuAnchor | null | undefined,
  onClose: () => void,
) {
  const closeFor = useEffectEvent(({ target }: PointerEvent) => {
    const isOnAnchor = anchor instanceof Element && anchor.contains(target as Node);
    if (!isOnAnchor && !hangsFrom(menu.current, target)) onClose();
  });
  useEffect(() => {
    const onPointerDown = (event: PointerEvent) => closeFor(event);
    window.addEventListener('pointerdown', onPointerDown, true);
    return () => window.removeEventListener('pointerdown', onPointerDown, true);
  }, []);
}

/**
 * An open menu has the keyboard, so that nothing typed lands in what lies behind it. Whoever opened it with a key
 * starts on a row. Afterwards the focus goes back to where it was.
 */
function useFocusEntry(
  menu: RefObject<HTMLElement | null>,
  anchor: MenuAnchor | null | undefined,
  takesFocus: boolean,
) {
  const remember = useEffectEvent((element: HTMLElement | null) => {
    // A field that asks for the focus as it is drawn has it by now, and goes away with the menu.
    const hasField = anchor instanceof Element && element?.contains(document.activeElement);
    return rememberFocus(hasField ? anchor : document.activeElement);
  });
  const enter = useEffectEvent((element: HTMLElement, before: Element | null) => {
    // A text field always counts as focus-visible, and a page does after a shortcut: neither says how the menu was opened.
    const isByKey = before?.matches(':focus-visible:not(input, textarea, [contenteditable], main)') ?? false;
    const isSubmenu = anchor instanceof Element && anchor.closest('.qv-menu') !== null;
    // A submenu that opened under the pointer leaves the keyboard to its menu.
    if (!takesFocus || element.contains(before) || (isSubmenu && !(isByKey && before === anchor))) return;
    if (isByKey) (chosenRowIn(element) ?? rowsIn(element)[0])?.focus();
    else element.focus({ preventScroll: true });
  });

  useEffect(() => {
    const giveFocusBack = remember(menu.current);
    if (menu.current) enter(menu.current, document.activeElement);
    return () => {
      if (document.activeElement === document.body) giveFocusBack();
    };
  }, [menu]);
}

function chosenRowIn(menu: HTMLElement): HTMLElement | null {
  return menu.querySelector('[aria-current="true"], [aria-selected="true"]');
}

function rowsIn(menu: HTMLElement): HTMLElement[] {
  const options = menu.querySelectorAll<HTMLElement>('[role="option"]');
  // Tab also stops at a question mark, to read what it explains.
  return options.length > 0 ? [...options] : tabStopsIn(menu).filter((stop) => stop.role !== 'img');
}

/** Type-ahead: letters lead to the next row that begins with them. */
function useRowSearch() {
  const word = useRef({ text: '', at: 0 });
  return (event: KeyboardEvent, rows: readonly HTMLElement[], focused: number): HTMLElement | undefined => {
    const { key, ctrlKey, metaKey, altKey, timeStamp } = event;
    const isSameWord = timeStamp - word.current.at < WORD_PAUSE_MS;
    // The space bar presses a row, unless it stands inside a name.
    if ([...key].length !== 1 || (key === ' ' && !isSameWord) || ctrlKey || metaKey || altKey) return;
    const find = (text: string, from: number) => {
      word.current = { text, at: timeStamp };
      const inOrder = [...rows.slice(from), ...rows.slice(0, from)];
      return inOrder.find((row) => row.textContent?.trim().toLocaleLowerCase().startsWith(text));
    };
    const letter = key.toLocaleLowerCase();
    return (isSameWord && find(word.current.text + letter, Math.max(focused, 0))) || find(letter, focused + 1);
  };
}

/*
 * Shows the chosen option on a button and opens the list as a menu on `document.body`. One state,
 * the place of the menu, also tells whether it is open. Opening measures the button and renders
 * the menu at once, so that the key handlers can move the focus into it; closing gives the focus
 * back to the button. While the menu is open, listeners on the window close it when its measured
 * place may no longer fit or the user presses elsewhere.
 */
import { type KeyboardEvent, type ReactNode, useCallback, useEffect, useId, useRef, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { AppIcon, type AppIconName } from '../../shell/kit/AppIcon';
import { useEscapeKey } from '../../shell/kit/useEscapeKey';
import { placeSelectMenu, type SelectMenuPlace } from './placeSelectMenu';
import './SettingsSelect.css';

export interface SettingsSelectOption<Value extends string> {
  value: Value;
  label: ReactNode;
  /** Small text below the label. */
  description?: string;
  /** A line parts it from the options below. */
  isApart?: boolean;
}

export interface SettingsSelectProps<Value extends string> {
  ariaLabel: string;
  options: readonly SettingsSelectOption<Value>[];
  value: Value;
  onChange: (next: Value) => void;
  /** In px. */
  menuWidth: number;
  /** Before the chosen option. */
  icon?: AppIconName;
}

/** One choice out of a list that opens beside the value. */
export function SettingsSelect<Value extends string>({
  ariaLabel,
  options,
  value,
  onChange,
  menuWidth,
  icon,
}: SettingsSelectProps<Value>) {
  const menuId = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<SelectMenuPlace | null>(null);
  const isOpen = place !== null;
  // If `value` matches no option, the button shows the first one, but the list marks none as
  // selected.
  const chosen = options.find((option) => option.value === value) ?? options[0];

  // Keeps its identity between renders, so the effect below doesn't set up its listeners again
  // each time.
  const close = useCallback(() => {
    setPlace(null);
    trigger.current?.focus({ preventScroll: true });
  }, []);
  // Listens only while the list is open, so that at other times Escape is left to the screen
  // around it.
  useEscapeKey(close, isOpen);

  useEffect(() => {
    if (!isOpen) return;
    const open = new AbortController();
    // Scroll events of inner elements don't bubble up to the window. Capturing catches them there,
    // whichever element scrolls. The shared signal removes all three listeners at once.
    const listening = { capture: true, signal: open.signal };
    const isOutside = ({ target }: Event) => !menu.current?.contains(target as Node);
    window.addEventListener('resize', close, listening);
    window.addEventListener('scroll', (event) => isOutside(event) && close(), listening);
    // A press on the trigger is left to its click handler: closing here would make the click that
    // follows open the menu again. Other presses don't use `close`, as that would pull the focus
    // back from what was pressed.
    window.addEventListener(
      'mousedown',
      (event) => isOutside(event) && !trigger.current?.contains(event.target as Node) && setPlace(null),
      listening,
    );
    return () => open.abort();
  }, [isOpen, close]);

  function open() {
    if (!trigger.current) return;
    const viewport = { width: window.innerWidth, height: window.innerHeight };
    const nextPlace = placeSelectMenu(trigger.current.getBoundingClientRect(), menuWidth, viewport);
    // Callers focus an option right after this, so the menu must already be in the document. With
    // an ordinary update, `menu.current` would still be null then.
    flushSync(() => setPlace(nextPlace));
  }

  // Relies on the menu having nothing but options as its direct children. Another element among
  // them would become a stop for the arrow keys.
  const optionElements = () => [...(menu.current?.children ?? [])] as HTMLElement[];
  const focusChosen = () => {
    const elements = optionElements();
    (elements.find((element) => element.ariaSelected === 'true') ?? elements[0])?.focus();
  };

  // ArrowDown opens the list at the chosen option, ArrowUp at the last one. Enter and the space
  // bar arrive as a click instead.
  function onTriggerKey(event: KeyboardEvent) {
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
    event.preventDefault();
    open();
    if (event.key === 'ArrowDown') focusChosen();
    else optionElements().at(-1)?.focus();
  }

  function onMenuKey(event: KeyboardEvent) {
    const elements = optionElements();
    const focused = elements.indexOf(document.activeElement as HTMLElement);
    // The arrow keys wrap around. With four options and the focus on index 3, ArrowDown finds
    // nothing at 4 and takes the first; from index 0, ArrowUp finds nothing at -1 and takes the
    // last. If no option has the focus, `focused` is -1, which leads to the first or the last
    // option too.
    const next = {
      ArrowDown: elements[focused + 1] ?? elements[0],
      ArrowUp: elements[focused - 1] ?? elements.at(-1),
      Home: elements[0],
      End: elements.at(-1),
    }[event.key];
    if (next) {
      event.preventDefault();
      next.focus();
    }
    // From the trigger, the browser moves the focus on to what follows it.
    if (event.key === 'Tab') close();
  }

  return (
    <>
      <button
        ref={trigger}
        type="button"
        role="combobox"
        aria-label={ariaLabel}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        aria-controls={isOpen ? menuId : undefined}
        className="qv-select"
        onMouseDown={(event) => event.preventDefault()}
        onKeyDown={onTriggerKey}
        onClick={(event) => {
          if (isOpen) return close();
          open();
          // A click without a pointer comes from Enter or the space bar.
          if (event.detail === 0) focusChosen();
        }}
      >
        <span className="settings-select-value">
          {icon && <AppIcon name={icon} size={14} />}
          {chosen?.label}
        </span>
        <AppIcon name="chevronDown" size={13} />
      </button>
      {isOpen &&
        createPortal(
          <div
            ref={menu}
            id={menuId}
            role="listbox"
            tabIndex={-1}
            aria-label={ariaLabel}
            className="qv-menu qv-menu--solid settings-select-menu"
            style={{ ...place, width: menuWidth }}
            onKeyDown={onMenuKey}
          >
            {options.map((option) => (
              <button
                key={option.value}
                type="button"
                role="option"
                tabIndex={-1}
                aria-selected={option.value === value}
                className={option.isApart ? 'qv-menu-item settings-select-option--apart' : 'qv-menu-item'}
                onClick={() => {
                  // Also called when the current option is picked again, so `onChange` must accept
                  // an unchanged value.
                  onChange(option.value);
                  close();
                }}
              >
                <span className="qv-menu-item-label">
                  {option.label}
                  {option.description && <span className="settings-select-description">{option.description}</span>}
                </span>
                {option.value === value && <AppIcon name="check" size={15} className="qv-menu-item-check" />}
              </button>
            ))}
          </div>,
          document.body,
        )}
    </>
  );
}

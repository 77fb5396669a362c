/*
 * Renders a button that shows the chosen option and, while open, a list of options in a portal on
 * the body. The parent owns the value: a pick is reported through `onChange`, and the mark moves
 * when the new value comes back. Every way of closing goes through `close`, which also returns the
 * focus to the button.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { AppIcon, type AppIconName } from '../icons/AppIcon';
import { useFloatingMenu } from './useFloatingMenu';
import './Select.css';

const MENU_HEIGHT = { max: 260, min: 140, enough: 240 - 4 };

/**
 * `value` is also the React key of the option, so it must be unique within the list.
 */
export interface SelectOption<Value extends string> {
  value: Value;
  label: ReactNode;
  /** Small text below the label. */
  description?: string;
  /** Draws a line between this option and those below. */
  isApart?: boolean;
}

interface SelectProps<Value extends string> {
  ariaLabel: string;
  options: readonly SelectOption<Value>[];
  value: Value;
  onChange: (next: Value) => void;
  /** In px. By default the control fills its container, and the menu is as wide as the control. */
  menuWidth?: number;
  /** Shown before the chosen option. */
  icon?: AppIconName;
}

/** Lets the user choose one value from a list that opens beside the control. */
export function Select<Value extends string>({
  ariaLabel,
  options,
  value,
  onChange,
  menuWidth,
  icon,
}: SelectProps<Value>) {
  const menuId = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // A value that matches no option shows the first one, though no option in the list is then
  // marked as selected. Without options this is undefined.
  const chosen = options.find((option) => option.value === value) ?? options[0];

  function close() {
    setIsOpen(false);
    // A scroll of the page closes the list too, and focusing without `preventScroll` could then
    // jump back to the control.
    trigger.current?.focus({ preventScroll: true });
  }

  function onTriggerKey(event: KeyboardEvent) {
    // Enter and Space need no case here, since a button turns them into a click.
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
    // The arrow key would otherwise scroll the page, and a scroll outside the list closes it.
    event.preventDefault();
    setIsOpen(true);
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
        className={menuWidth ? 'qv-select' : 'qv-select qv-select--wide'}
        onMouseDown={(event) => event.preventDefault()}
        onKeyDown={onTriggerKey}
        onClick={() => (isOpen ? close() : setIsOpen(true))}
      >
        <span className="qv-select-value">
          {icon && <AppIcon name={icon} size={14} />}
          <span className="qv-truncate">{chosen?.label}</span>
        </span>
        <AppIcon name="chevronDown" size={13} />
      </button>
      {isOpen && trigger.current && (
        <SelectMenu
          anchor={trigger.current}
          id={menuId}
          ariaLabel={ariaLabel}
          width={menuWidth ?? trigger.current.offsetWidth}
          onClose={close}
        >
          {options.map((option) => (
            <button
              key={option.value}
              type="button"
              role="option"
              tabIndex={-1}
              aria-selected={option.value === value}
              className={option.isApart ? 'qv-menu-item qv-select-option--apart' : 'qv-menu-item'}
              onClick={() => {
                // Runs even if the option is already the chosen one.
                onChange(option.value);
                close();
              }}
            >
              <span className="qv-menu-item-label">
                {option.label}
                {option.description && <span className="qv-select-description">{option.description}</span>}
              </span>
              {option.value === value && <AppIcon name="check" size={15} className="qv-menu-item-check" />}
            </button>
          ))}
        </SelectMenu>
      )}
    </>
  );
}

interface SelectMenuProps {
  anchor: HTMLElement;
  id: string;
  ariaLabel: string;
  width: number;
  onClose: () => void;
  children: ReactNode;
}

function SelectMenu({ anchor, id, ariaLabel, width, onClose, children }: SelectMenuProps) {
  const menuProps = useFloatingMenu({ anchor, align: 'end', height: MENU_HEIGHT, onClose, isLeftByTab: true });
  // The parent passes a new function on each render. The effect event calls the latest one, so the
  // listeners can be added just once.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const open = new AbortController();
    // Scroll events of elements don't bubble. Only a capturing listener on the window hears a
    // container scroll that would move the control away from its list.
    const listening = { capture: true, signal: open.signal };
    // When the page itself scrolls, the target is the document, which has no `closest`. It counts
    // as outside the list.
    const isInMenu = ({ target }: Event) => target instanceof Element && target.closest('.qv-select-menu');
    window.addEventListener('resize', () => close(), listening);
    // A long list scrolls in itself, which must not close it.
    window.addEventListener('scroll', (event) => isInMenu(event) || close(), listening);
    // Removes both listeners at once.
    return () => open.abort();
  }, []);

  return createPortal(
    <div
      {...menuProps}
      id={id}
      role="listbox"
      aria-label={ariaLabel}
      className="qv-menu qv-menu--solid scrollbar-in-menu qv-select-menu"
      style={{ width }}
    >
      {children}
    </div>,
    document.body,
  );
}

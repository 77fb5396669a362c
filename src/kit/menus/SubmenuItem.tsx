import { type KeyboardEvent, type ReactNode, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import type { AppIconName } from '../icons/AppIcon';
import { PopoverMenu } from './PopoverMenu';
import { PopoverMenuItem } from './PopoverMenuItem';

/** How long the pointer may be outside the row and its submenu, such as on its way from one to the other. */
const SUBMENU_CLOSE_DELAY_MS = 140;

interface SubmenuItemProps {
  icon: AppIconName;
  label: string;
  minWidth?: number;
  /** Keeps the submenu open without the pointer, such as while the user types in it. */
  isHeldOpen?: boolean;
  onClose?: () => void;
  ref?: Ref<HTMLDivElement>;
  /** The rows of the submenu. */
  children: ReactNode;
}

/** A row of a `PopoverMenu` that opens a submenu beside it: on hover, on a press or with the right arrow key. */
export function SubmenuItem({ icon, label, minWidth, isHeldOpen = false, onClose, ref, children }: SubmenuItemProps) {
  const row = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => row.current as HTMLDivElement);
  const [isOpen, setIsOpen] = useState(false);
  const [entryCount, setEntryCount] = useState(0);
  const closeTimer = useRef<number | undefined>(undefined);
  useEffect(() => () => window.clearTimeout(closeTimer.current), []);

  function open() {
    window.clearTimeout(closeTimer.current);
    setIsOpen(true);
  }
  function close() {
    window.clearTimeout(closeTimer.current);
    setIsOpen(false);
    onClose?.();
  }
  function closeSoon() {
    if (!isHeldOpen) closeTimer.current = window.setTimeout(close, SUBMENU_CLOSE_DELAY_MS);
  }
  function onKeyDown(event: KeyboardEvent) {
    if (event.target instanceof HTMLInputElement) return;
    if (event.key === 'ArrowRight') {
      // Hovering may have opened the submenu, which leaves the focus on the row. A new key remounts it, and it takes
      // the focus.
      if (isOpen && event.target === row.current) setEntryCount(entryCount + 1);
      open();
    }
    if (event.key === 'ArrowLeft' && isOpen) {
      row.current?.focus();
      close();
    }
  }

  return (
    // The submenu is elsewhere in the document, but its React events bubble to this element.
    // biome-ignore lint/a11y/noStaticElementInteractions: the rows inside are the controls
    <div onMouseEnter={open} onMouseLeave={closeSoon} onKeyDown={onKeyDown}>
      <PopoverMenuItem
        ref={row}
        icon={icon}
        label={label}
        hasSubmenu
        ariaExpanded={isOpen}
        // Hovering has already opened the submenu, so a press that toggled it would close it.
        onClick={open}
      />
      {isOpen && (
        <PopoverMenu
          key={entryCount}
          anchorEl={row.current}
          placement="beside"
          minWidth={minWidth}
          ariaLabel={label}
          onClose={close}
        >
          {children}
        </PopoverMenu>
      )}
    </div>
  );
}

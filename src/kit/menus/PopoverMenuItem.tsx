import type { KeyboardEventHandler, MouseEventHandler, ReactNode, Ref } from 'react';
import { AppIcon, type AppIconName } from '../icons/AppIcon';

interface PopoverMenuItemProps {
  icon?: AppIconName;
  label: ReactNode;
  /** Small text at the end of the row, such as a file extension or a key. */
  hint?: ReactNode;
  onClick?: () => void;
  danger?: boolean;
  hasSubmenu?: boolean;
  /** For a row with a submenu: whether the submenu is open. */
  ariaExpanded?: boolean;
  /** If set, the row is one of several choices, or a switch. */
  checked?: boolean;
  /** With `checked`: the row is switched on and off independently of other rows. */
  isSwitch?: boolean;
  disabled?: boolean;
  onMouseEnter?: MouseEventHandler<HTMLDivElement>;
  onMouseLeave?: MouseEventHandler<HTMLDivElement>;
  onKeyDown?: KeyboardEventHandler<HTMLDivElement>;
  /** A submenu uses the row as its anchor. */
  ref?: Ref<HTMLDivElement>;
}

/** A row of a `PopoverMenu`. It doesn't close the menu: `onClick` has to do that. */
export function PopoverMenuItem({
  icon,
  label,
  hint,
  onClick,
  danger = false,
  hasSubmenu = false,
  ariaExpanded = false,
  checked,
  isSwitch = false,
  disabled = false,
  onMouseEnter,
  onMouseLeave,
  onKeyDown,
  ref,
}: PopoverMenuItemProps) {
  const checkedRole = isSwitch ? 'menuitemcheckbox' : 'menuitemradio';
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: all these roles are menu items
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: aria-checked is set only with a role that supports it
    <div
      ref={ref}
      role={checked === undefined ? 'menuitem' : checkedRole}
      aria-checked={checked}
      tabIndex={disabled ? -1 : 0}
      aria-disabled={disabled || undefined}
      aria-haspopup={hasSubmenu ? 'menu' : undefined}
      aria-expanded={hasSubmenu ? ariaExpanded : undefined}
      className={danger ? 'qv-menu-item qv-menu-item--danger' : 'qv-menu-item'}
      onClick={(event) => {
        event.stopPropagation();
        if (!disabled) onClick?.();
      }}
      onKeyDown={(event) => {
        if (disabled) return;
        onKeyDown?.(event);
        if (event.defaultPrevented || (event.key !== 'Enter' && event.key !== ' ')) return;
        event.preventDefault();
        event.stopPropagation();
        onClick?.();
      }}
      onMouseEnter={onMouseEnter}
      onMouseLeave={disabled ? undefined : onMouseLeave}
    >
      {icon && <AppIcon name={icon} size={15} />}
      <span className="qv-menu-item-label">{label}</span>
      {hint && <span className="qv-menu-item-hint">{hint}</span>}
      {checked && <AppIcon name="check" size={15} className="qv-menu-item-check" />}
      {hasSubmenu && <AppIcon name="chevronRight" size={14} className="qv-menu-item-arrow" />}
    </div>
  );
}

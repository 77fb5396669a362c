import type { KeyboardEventHandler, MouseEventHandler, ReactNode, Ref } from 'react';
import { AppIcon, type AppIconName } from '../icons/AppIcon';

interface PopoverMenuItemProps {
  icon?: AppIconName;
  label: ReactNode;
  /** Small trailing text, such as a file ending or a key. */
  hint?: ReactNode;
  onClick?: () => void;
  danger?: boolean;
  hasSubmenu?: boolean;
  /** With a submenu: whether it is open. */
  ariaExpanded?: boolean;
  /** Given, the row is one of several choices, or a switch. */
  checked?: boolean;
  /** Its mark has nothing to do with those of other rows. */
  isSwitch?: boolean;
  disabled?: boolean;
  onMouseEnter?: MouseEventHandler<HTMLDivElement>;
  onMouseLeave?: MouseEventHandler<HTMLDivElement>;
  onKeyDown?: KeyboardEventHandler<HTMLDivElement>;
  /** A submenu takes the row as its anchor. */
  ref?: Ref<HTMLDivElement>;
}

/** One row of a `PopoverMenu`. It does not close the menu by itself. */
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
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: the mark comes with its role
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

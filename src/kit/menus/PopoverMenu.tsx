import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { nameOf } from '../nameOf';
import { useFloatingMenu } from './useFloatingMenu';
import './PopoverMenu.css';

const BESIDE_GAP = 6;

export interface PopoverMenuProps {
  anchorEl?: Element | null;
  /** A point in viewport pixels, such as that of a right click. Takes precedence over `anchorEl`. */
  anchorPoint?: { x: number; y: number } | null;
  /** Called when the menu should close. The caller unmounts it. */
  onClose: () => void;
  /** "beside" is for a submenu. */
  placement?: 'bottom' | 'top' | 'beside';
  align?: 'start' | 'end';
  minWidth?: number;
  /** Opaque, without the blur behind it. */
  solid?: boolean;
  role?: string;
  /** Default: the label or text of the anchor. */
  ariaLabel?: string;
  className?: string;
  children: ReactNode;
}

export function PopoverMenu({
  anchorEl,
  anchorPoint,
  onClose,
  placement = 'bottom',
  align = 'start',
  minWidth = 132,
  solid = false,
  role = 'menu',
  ariaLabel = (anchorEl && nameOf(anchorEl)) || undefined,
  className,
  children,
}: PopoverMenuProps) {
  const isSubmenu = placement === 'beside';
  const menuProps = useFloatingMenu({
    anchor: anchorPoint ?? anchorEl,
    side: placement,
    align,
    gap: isSubmenu ? BESIDE_GAP : undefined,
    onClose,
    onBack: isSubmenu ? onClose : undefined,
  });
  const isOnDialog = Boolean(anchorEl?.closest('[aria-modal="true"], .qv-popover-menu--on-dialog'));

  return createPortal(
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: the role comes from the caller
    <div
      {...menuProps}
      role={role}
      aria-label={ariaLabel}
      className={[
        'qv-menu',
        'qv-popover-menu',
        'selectable',
        solid && 'qv-menu--solid',
        isOnDialog && 'qv-popover-menu--on-dialog',
        className,
      ]
        .filter(Boolean)
        .join(' ')}
      style={{ minWidth }}
    >
      {children}
    </div>,
    document.body,
  );
}

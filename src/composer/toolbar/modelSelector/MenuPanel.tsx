import type { MouseEventHandler, ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { type FloatingMenuOptions, useFloatingMenu } from '../../../kit/menus/useFloatingMenu';

interface MenuPanelProps extends FloatingMenuOptions {
  label: string;
  className?: string;
  /** In pixels; without it the panel is as wide as its content. */
  width?: number;
  onMouseEnter: MouseEventHandler;
  onMouseLeave: MouseEventHandler;
  children: ReactNode;
}

/** One floating panel of the model menu. */
export function MenuPanel({
  label,
  className,
  width,
  onMouseEnter,
  onMouseLeave,
  children,
  ...options
}: MenuPanelProps) {
  const menuProps = useFloatingMenu(options);
  return createPortal(
    <div
      {...menuProps}
      role="dialog"
      aria-label={label}
      className={['qv-menu qv-menu--solid qv-model-menu', className].filter(Boolean).join(' ')}
      style={{ width }}
      onMouseEnter={onMouseEnter}
      onMouseLeave={onMouseLeave}
    >
      {children}
    </div>,
    document.body,
  );
}

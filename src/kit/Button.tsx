import type { ComponentProps } from 'react';
import { AppIcon, type AppIconName } from './icons/AppIcon';

interface ButtonProps extends ComponentProps<'button'> {
  /**
   * Use one "primary" button per view, "danger" only in the dialog that confirms, and "ink" only on the sign-in screen.
   */
  variant?: 'primary' | 'plain' | 'quiet' | 'danger' | 'ink';
  size?: 'small' | 'medium' | 'large';
  icon?: AppIconName;
  /** Shows a spinner and ignores presses. */
  busy?: boolean;
}

export function Button({
  variant = 'plain',
  size = 'medium',
  icon,
  busy = false,
  disabled,
  className,
  onClick,
  children,
  ...rest
}: ButtonProps) {
  const classes = ['qv-button', `qv-button--${variant}`, size !== 'medium' && `qv-button--${size}`, className];
  const shownIcon = busy ? 'loading' : icon;
  return (
    <button
      type="button"
      {...rest}
      className={classes.filter(Boolean).join(' ')}
      // Not disabled while busy: the button would lose the focus, and keyboard users their place.
      disabled={disabled && !busy}
      aria-disabled={busy || undefined}
      aria-busy={busy || undefined}
      onClick={busy ? (event) => event.preventDefault() : onClick}
    >
      {shownIcon && <AppIcon name={shownIcon} size={15} className={busy ? 'qv-spin' : undefined} />}
      {children}
    </button>
  );
}

import type { ComponentProps } from 'react';
import { AppIcon, type AppIconName } from './icons/AppIcon';

interface ButtonProps extends ComponentProps<'button'> {
  /** One primary button per view. Danger belongs to the dialog that confirms, ink to the sign-in screen. */
  variant?: 'primary' | 'plain' | 'quiet' | 'danger' | 'ink';
  size?: 'small' | 'medium' | 'large';
  icon?: AppIconName;
  /** Work in progress: the icon turns and the button takes no press. */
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
      // A disabled button would lose the focus, and with it the place of whoever pressed it with a key.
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

import type { ComponentProps } from 'react';
import { AppIcon, type AppIconName } from './AppIcon';

export interface ButtonProps extends ComponentProps<'button'> {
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
      disabled={disabled || busy}
      aria-busy={busy || undefined}
    >
      {shownIcon && <AppIcon name={shownIcon} size={15} className={busy ? 'qv-spin' : undefined} />}
      {children}
    </button>
  );
}

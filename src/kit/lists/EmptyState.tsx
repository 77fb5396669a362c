import { type ReactNode, useEffect } from 'react';
import { announceAfterTyping } from '../announce';
import { AppIcon, type AppIconName } from '../icons/AppIcon';
import './EmptyState.css';

interface EmptyStateProps {
  icon: AppIconName;
  title: string;
  subtitle?: string;
  /** What the user can do about it, such as a button. */
  children?: ReactNode;
}

/** Shown in place of an empty list or page. If the user is searching, a screen reader says the title. */
export function EmptyState({ icon, title, subtitle, children }: EmptyStateProps) {
  useEffect(() => {
    if (!document.activeElement?.matches('input')) return;
    return announceAfterTyping(title);
  }, [title]);
  return (
    <div className="qv-empty-state">
      <AppIcon name={icon} size={30} strokeWidth={1.4} />
      <p className="qv-empty-state-title">{title}</p>
      {subtitle && <p className="qv-empty-state-subtitle">{subtitle}</p>}
      {children}
    </div>
  );
}

import type { ReactNode } from 'react';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import './ComposerNotice.css';

interface ComposerNoticeProps {
  icon: AppIconName;
  text: ReactNode;
  action?: { label: string; onClick: () => void };
}

/** A line in the composer about what will happen to the message, with an optional action. */
export function ComposerNotice({ icon, text, action }: ComposerNoticeProps) {
  return (
    <div className="qv-composer-notice">
      <AppIcon name={icon} size={14} />
      <span>{text}</span>
      {action && (
        <button type="button" onClick={action.onClick}>
          {action.label}
        </button>
      )}
    </div>
  );
}

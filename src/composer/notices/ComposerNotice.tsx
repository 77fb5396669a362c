import { useEffect } from 'react';
import { announce } from '../../kit/announce';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import './ComposerNotice.css';

interface ComposerNoticeProps {
  icon: AppIconName;
  text: string;
  action?: { label: string; onClick: () => void };
}

/** A line in the composer about what will happen to the message, with an optional action. */
export function ComposerNotice({ icon, text, action }: ComposerNoticeProps) {
  // Not a live region, which would repeat the notices that are there already.
  useEffect(() => announce(text), [text]);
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

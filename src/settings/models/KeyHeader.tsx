import { type ReactNode, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';
import type { KeyStatus } from './useKeyWork';
import './KeyHeader.css';

interface KeyHeaderProps {
  icon: ReactNode;
  title: string;
  description: string;
  /** The question that the user has to confirm before the key is removed. */
  disconnectQuestion: string;
  websiteUrl: string;
  status: KeyStatus;
  /** Whether there is a stored key to remove. */
  isStored: boolean;
  work: string | null;
  onDisconnect: () => void;
  /** Shown between the status and the button that removes the key. */
  children?: ReactNode;
}

/** Shows what a key is for and its status, with a button to remove it. */
export function KeyHeader(props: KeyHeaderProps) {
  const { icon, title, description, disconnectQuestion, websiteUrl, status, isStored, work, onDisconnect, children } =
    props;
  const { t } = useLocale();
  const [isDisconnectAsked, setIsDisconnectAsked] = useState(false);
  return (
    <div className="settings-key-header">
      {icon}
      <h2 className="qv-section-title">{title}</h2>
      <span className="settings-key-status" data-status={status}>
        {t(`settings.models.${status}`)}
      </span>
      {children}
      {isStored && (
        <Button
          size="small"
          disabled={work !== null}
          busy={work === 'disconnecting'}
          onClick={() => setIsDisconnectAsked(true)}
        >
          {t('settings.models.disconnect_button')}
          {work === 'disconnecting' && '…'}
        </Button>
      )}
      <p className="settings-description">
        {description}{' '}
        <a href={websiteUrl} target="_blank" rel="noopener noreferrer" className="qv-link">
          {websiteUrl.replace('https://', '')} ↗
        </a>
      </p>
      <ConfirmDialog
        isOpen={isDisconnectAsked && isStored}
        danger
        title={t('settings.models.disconnect_button')}
        message={disconnectQuestion}
        confirmLabel={t('settings.models.disconnect_button')}
        cancelLabel={t('common.cancel')}
        onCancel={() => setIsDisconnectAsked(false)}
        onConfirm={() => {
          setIsDisconnectAsked(false);
          onDisconnect();
        }}
      />
    </div>
  );
}

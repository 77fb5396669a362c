/*
 * Renders a field for an API key, its submit button and the message of the last action. The typed
 * text belongs to the caller: each change goes out through onChange and comes back as apiKey, so
 * the form keeps only whether the key is readable on screen. Submitting passes no key to onVerify,
 * because the caller already has it.
 */
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { readKey } from './readKey';
import type { KeyOutcome } from './useKeyWork';
import './KeyForm.css';

interface KeyFormProps {
  /** The page where the user can get a key. */
  docsUrl: string;
  /** How its keys begin. */
  placeholder: string;
  apiKey: string;
  /** Whether a verification would store anything new. */
  isEdited: boolean;
  /**
   * Null while nothing runs. 'verifying' leaves the field editable, whereas other work locks it.
   */
  work: string | null;
  /**
   * Null empties the aria-live paragraph but leaves it in place, so that a later message is
   * announced.
   */
  outcome: KeyOutcome<string> | null;
  onChange: (apiKey: string) => void;
  onVerify: () => void;
  /** More fields of the same form. */
  children?: ReactNode;
}

/** The field for an API key, and the result of verifying it. */
export function KeyForm(props: KeyFormProps) {
  const { docsUrl, placeholder, apiKey, isEdited, work, outcome, onChange, onVerify, children } = props;
  const { t } = useLocale();
  const keyId = useId();
  const [isKeyShown, setIsKeyShown] = useState(false);
  const isVerifying = work === 'verifying';
  // During a verification another key can still be typed. With work 'disconnecting' this is true,
  // and both the field and the submit button are disabled.
  const isLocked = work !== null && !isVerifying;
  // Judges what readKey leaves, not the raw text: a field with only spaces or a zero-width space
  // counts as empty.
  const isEmpty = readKey(apiKey) === '';

  function verify(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (isEmpty) return;
    setIsKeyShown(false);
    onVerify();
  }

  return (
    <form className="settings-key-form settings-section-card" onSubmit={verify}>
      <div>
        <div className="settings-key-form-label">
          <label htmlFor={keyId}>{t('settings.models.api_key_label')}</label>
          <a href={docsUrl} target="_blank" rel="noopener noreferrer" className="qv-link">
            {t('settings.models.docs_link')}
          </a>
        </div>
        <div className="settings-key-form-key">
          <input
            id={keyId}
            type={isKeyShown ? 'text' : 'password'}
            className="qv-field"
            autoComplete="off"
            spellCheck={false}
            disabled={isLocked}
            placeholder={placeholder}
            value={apiKey}
            onChange={(event) => onChange(event.currentTarget.value)}
          />
          <button
            type="button"
            className="qv-icon-button"
            aria-label={t('settings.models.show_api_key')}
            aria-pressed={isKeyShown}
            onClick={() => setIsKeyShown(!isKeyShown)}
          >
            <AppIcon name={isKeyShown ? 'eyeOff' : 'eye'} size={15} />
          </button>
          <Button
            type="submit"
            variant={isEdited ? 'primary' : 'plain'}
            busy={isVerifying}
            disabled={isLocked || isEmpty}
          >
            {isVerifying ? t('settings.models.saving_button') : t('settings.models.save_button')}
          </Button>
        </div>
        <p aria-live="polite" className="settings-key-form-outcome" data-tone={outcome?.tone}>
          {outcome && <AppIcon name={outcome.tone === 'success' ? 'success' : 'error'} size={14} />}
          {outcome?.message}
        </p>
      </div>
      {children}
    </form>
  );
}

import { type FormEvent, useId, useState } from 'react';
import { PROVIDER_DEFAULT_BASE_URLS } from '../../chat/providers/providerBaseUrls';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../shell/kit/AppIcon';
import { Button } from '../../shell/kit/Button';
import type { OwnKeyProvider } from './ownKeyProviders';
import type { ProviderSettings } from './useProviderSettings';
import './ConnectionCard.css';

export interface ConnectionCardProps {
  provider: OwnKeyProvider;
  settings: ProviderSettings;
}

/** The key, the address it is sent to, and whether the provider takes it. */
export function ConnectionCard({ provider, settings }: ConnectionCardProps) {
  const { t } = useLocale();
  const keyId = useId();
  const baseUrlId = useId();
  const [isKeyShown, setIsKeyShown] = useState(false);
  const { apiKey, baseUrl, outcome, work } = settings;
  const isVerifying = work === 'verifying';
  const isLocked = work !== null && !isVerifying;

  function verify(event: FormEvent) {
    event.preventDefault();
    if (apiKey.trim() === '') return;
    setIsKeyShown(false);
    void settings.verify();
  }

  return (
    <form className="settings-connection settings-section-card" onSubmit={verify}>
      <div>
        <div className="settings-connection-label">
          <label htmlFor={keyId}>{t('settings.models.api_key_label')}</label>
          <a href={provider.docsUrl} target="_blank" rel="noopener noreferrer" className="qv-link">
            {t('settings.models.docs_link')}
          </a>
        </div>
        <div className="settings-connection-key">
          <input
            id={keyId}
            type={isKeyShown ? 'text' : 'password'}
            className="qv-field"
            autoComplete="off"
            spellCheck={false}
            disabled={isLocked}
            placeholder={provider.keyPlaceholder}
            value={apiKey}
            onChange={(event) => settings.edit({ apiKey: event.currentTarget.value })}
          />
          <button
            type="button"
            className="qv-icon-button"
            aria-label={t('settings.models.api_key_label')}
            aria-pressed={isKeyShown}
            onClick={() => setIsKeyShown(!isKeyShown)}
          >
            <AppIcon name={isKeyShown ? 'eyeOff' : 'eye'} size={15} />
          </button>
          <Button
            type="submit"
            variant={settings.isEdited ? 'primary' : 'plain'}
            busy={isVerifying}
            disabled={isLocked || apiKey.trim() === ''}
          >
            {isVerifying ? t('settings.models.saving_button') : t('settings.models.save_button')}
          </Button>
        </div>
        <p role="status" className="settings-connection-outcome" data-tone={outcome?.tone}>
          {outcome && <AppIcon name={outcome.tone === 'success' ? 'success' : 'error'} size={14} />}
          {outcome?.message}
        </p>
      </div>
      <div>
        <div className="settings-connection-label">
          <label htmlFor={baseUrlId}>{t('settings.models.base_url_label')}</label>
        </div>
        <input
          id={baseUrlId}
          type="text"
          className="qv-field"
          spellCheck={false}
          disabled={isLocked}
          placeholder={PROVIDER_DEFAULT_BASE_URLS[provider.id]}
          value={baseUrl}
          onChange={(event) => settings.edit({ baseUrl: event.currentTarget.value })}
        />
        <p className="qv-field-hint">{t('settings.models.base_url_hint')}</p>
      </div>
    </form>
  );
}

import { useId } from 'react';
import { PROVIDER_DEFAULT_BASE_URLS } from '../../chat/providers/providerBaseUrls';
import { useLocale } from '../../i18n/localeStore';
import { KeyForm } from './KeyForm';
import type { OwnKeyProvider } from './ownKeyProviders';
import type { ProviderSettings } from './useProviderSettings';

interface ConnectionCardProps {
  provider: OwnKeyProvider;
  settings: ProviderSettings;
}

/** The fields for a provider's key and URL, and the result of verifying them. */
export function ConnectionCard({ provider, settings }: ConnectionCardProps) {
  const { t } = useLocale();
  const baseUrlId = useId();
  const { apiKey, baseUrl, isEdited, outcome, work } = settings;
  return (
    <KeyForm
      docsUrl={provider.docsUrl}
      placeholder={provider.keyPlaceholder}
      apiKey={apiKey}
      isEdited={isEdited}
      work={work}
      outcome={outcome}
      onChange={(next) => settings.edit({ apiKey: next })}
      onVerify={settings.verify}
    >
      <div>
        <div className="settings-key-form-label">
          <label htmlFor={baseUrlId}>{t('settings.models.base_url_label')}</label>
        </div>
        <input
          id={baseUrlId}
          type="text"
          className="qv-field"
          spellCheck={false}
          disabled={work !== null && work !== 'verifying'}
          placeholder={PROVIDER_DEFAULT_BASE_URLS[provider.id]}
          value={baseUrl}
          onChange={(event) => settings.edit({ baseUrl: event.currentTarget.value })}
        />
        <p className="qv-field-hint">{t('settings.models.base_url_hint')}</p>
      </div>
    </KeyForm>
  );
}

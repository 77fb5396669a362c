import { useState } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../shell/kit/Button';
import { ConfirmDialog } from '../../shell/kit/ConfirmDialog';
import { ToggleSwitch } from '../../shell/kit/ToggleSwitch';
import { ConnectionCard } from './ConnectionCard';
import { CustomModelsSection } from './CustomModelsSection';
import { DiscoveredModelsSection, SupportedModelsSection } from './ModelListSection';
import type { OwnKeyProvider } from './ownKeyProviders';
import { storedProviderStatus } from './storedProviderStatus';
import { type ProviderSettings, useProviderSettings } from './useProviderSettings';
import './ProviderSettingsPanel.css';

export function ProviderSettingsPanel({ provider }: { provider: OwnKeyProvider }) {
  const settings = useProviderSettings(provider);
  return (
    <div className="settings-provider">
      <ProviderHeader provider={provider} settings={settings} />
      <ConnectionCard provider={provider} settings={settings} />
      <CustomModelsSection provider={provider.id} settings={settings} />
      <DiscoveredModelsSection provider={provider.id} models={settings.config?.discoveredModels} />
      <SupportedModelsSection provider={provider.id} />
    </div>
  );
}

interface ProviderHeaderProps {
  provider: OwnKeyProvider;
  settings: ProviderSettings;
}

function ProviderHeader({ provider, settings }: ProviderHeaderProps) {
  const { t } = useLocale();
  const [isDisconnectAsked, setIsDisconnectAsked] = useState(false);
  const { config, isVerified, isEnabled, work } = settings;
  const name = t(`settings.models.provider.${provider.id}`);
  const status = statusOf(settings);

  return (
    <div className="settings-provider-header">
      <ProviderIcon provider={provider.id} size={22} />
      <h2 className="qv-section-title">{name}</h2>
      <span className="settings-provider-status" data-status={status}>
        {t(`settings.models.${status}`)}
      </span>
      {isVerified && (
        <ToggleSwitch
          checked={isEnabled}
          disabled={work !== null}
          ariaLabel={t(`settings.models.${status}`)}
          onChange={settings.toggle}
        />
      )}
      {config && (
        <Button size="small" disabled={work !== null} onClick={() => setIsDisconnectAsked(true)}>
          {t('settings.models.disconnect_button')}
          {work === 'disconnecting' && '…'}
        </Button>
      )}
      <p className="settings-description">
        {t(`settings.models.desc.${provider.id}`)}{' '}
        <a href={provider.websiteUrl} target="_blank" rel="noopener noreferrer" className="qv-link">
          {provider.websiteUrl.replace('https://', '')} ↗
        </a>
      </p>
      <ConfirmDialog
        isOpen={isDisconnectAsked && config !== undefined}
        danger
        title={t('settings.models.disconnect_button')}
        message={t('settings.models.disconnect_confirm', { provider: name })}
        confirmLabel={t('settings.models.disconnect_button')}
        cancelLabel={t('common.cancel')}
        onCancel={() => setIsDisconnectAsked(false)}
        onConfirm={() => {
          setIsDisconnectAsked(false);
          void settings.disconnect();
        }}
      />
    </div>
  );
}

function statusOf({ work, hasFailed, config }: ProviderSettings) {
  if (work === 'verifying') return 'status_verifying';
  return hasFailed ? 'status_failed' : storedProviderStatus(config);
}

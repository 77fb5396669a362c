import { useState } from 'react';
import { useModelsStore } from '../../chat/models/modelsStore';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useLocale } from '../../i18n/localeStore';
import { OWN_KEY_PROVIDERS, type OwnKeyProvider, type OwnKeyProviderId } from './ownKeyProviders';
import { ProviderSettingsPanel } from './ProviderSettingsPanel';
import { storedProviderStatus } from './storedProviderStatus';
import './ModelsSettingsPage.css';

/** Where the user connects outside providers with API keys of their own. */
export function ModelsSettingsPage() {
  const { t } = useLocale();
  const [selectedId, setSelectedId] = useState<OwnKeyProviderId>('openai');
  const selected = OWN_KEY_PROVIDERS.find(({ id }) => id === selectedId);
  return (
    <div className="settings-models">
      <nav aria-label={t('settings.models.title')} className="settings-providers">
        {OWN_KEY_PROVIDERS.map((provider) => (
          <ProviderRailButton
            key={provider.id}
            provider={provider}
            isSelected={provider === selected}
            onSelect={() => setSelectedId(provider.id)}
          />
        ))}
      </nav>
      {/* What an action of one provider has to say must not appear on another, so each has a panel of its own. */}
      {selected && <ProviderSettingsPanel key={selectedId} provider={selected} />}
    </div>
  );
}

interface ProviderRailButtonProps {
  provider: OwnKeyProvider;
  isSelected: boolean;
  onSelect: () => void;
}

function ProviderRailButton({ provider, isSelected, onSelect }: ProviderRailButtonProps) {
  const { t } = useLocale();
  const status = useModelsStore((state) => storedProviderStatus(state.providerConfigs[provider.id]));
  return (
    <button type="button" className="qv-nav-row" aria-current={isSelected ? 'page' : undefined} onClick={onSelect}>
      <ProviderIcon provider={provider.id} size={16} />
      <span className="qv-truncate">{t(`settings.models.provider.${provider.id}`)}</span>
      {status !== 'status_not_configured' && (
        <span className="settings-provider-dot" data-status={status}>
          <span className="qv-visually-hidden">{t(`settings.models.${status}`)}</span>
        </span>
      )}
    </button>
  );
}

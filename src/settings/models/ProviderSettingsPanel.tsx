/*
 * Puts together the settings of one provider: header, connection, added models and the two lists
 * of models. The state and actions come from one hook, and the parts that act on the key share
 * them. The lists get only the provider and the models discovered with its key.
 */
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useLocale } from '../../i18n/localeStore';
import { ToggleSwitch } from '../../kit/ToggleSwitch';
import { ConnectionCard } from './ConnectionCard';
import { CustomModelsSection } from './CustomModelsSection';
import { KeyHeader } from './KeyHeader';
import { DiscoveredModelsSection, SupportedModelsSection } from './ModelListSection';
import type { OwnKeyProvider } from './ownKeyProviders';
import { useProviderSettings } from './useProviderSettings';

export function ProviderSettingsPanel({ provider }: { provider: OwnKeyProvider }) {
  const { t } = useLocale();
  // Called once and passed down, so that the header, the connection card and the added models work
  // with the same state.
  const settings = useProviderSettings(provider);
  // A config with a lost key still counts as stored, so it can be removed. The switch needs a
  // verified key, is locked during any work and takes its label from status.
  const { config, status, isVerified, isEnabled, work } = settings;
  const name = t(`settings.models.provider.${provider.id}`);
  return (
    <div>
      <KeyHeader
        icon={<ProviderIcon provider={provider.id} size={22} />}
        title={name}
        description={t(`settings.models.desc.${provider.id}`)}
        disconnectQuestion={t('settings.models.disconnect_confirm', { provider: name })}
        websiteUrl={provider.websiteUrl}
        status={status}
        isStored={config !== undefined}
        work={work}
        onDisconnect={settings.disconnect}
      >
        {isVerified && (
          <ToggleSwitch
            checked={isEnabled}
            disabled={work !== null}
            ariaLabel={t(`settings.models.${status}`)}
            onChange={settings.toggle}
          />
        )}
      </KeyHeader>
      <ConnectionCard provider={provider} settings={settings} />
      <CustomModelsSection provider={provider.id} settings={settings} />
      <DiscoveredModelsSection provider={provider.id} models={config?.discoveredModels} />
      <SupportedModelsSection provider={provider.id} />
    </div>
  );
}

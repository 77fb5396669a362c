/*
 * Shows a rail with a button for each provider and one for web search, beside the panel of the
 * selected one. The selection is local state, while the dots in the rail follow the two stores. A
 * key that a panel stores or removes therefore changes its dot without a callback between the
 * panel and the rail.
 */
import { type ReactNode, useState } from 'react';
import { useModelsStore } from '../../chat/models/modelsStore';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useSearchSettingsStore } from '../../foundation/webSearch/searchStore';
import { useLocale } from '../../i18n/localeStore';
import { announce } from '../../kit/announce';
import { AppIcon } from '../../kit/icons/AppIcon';
import { OWN_KEY_PROVIDERS } from './ownKeyProviders';
import { ProviderSettingsPanel } from './ProviderSettingsPanel';
import { type StoredKey, storedKeyStatus } from './storedKeyStatus';
import { storedSearchKey } from './useSearchKeySettings';
import { WebSearchKeyPanel } from './WebSearchKeyPanel';
import './ModelsSettingsPage.css';

const WEB_SEARCH = 'web-search';
/**
 * Lists the ids that section may name. The type stays a union of these ids, which also limits what
 * can be selected.
 */
const SECTIONS = [...OWN_KEY_PROVIDERS.map(({ id }) => id), WEB_SEARCH] as const;

/** Connects external services with the user's own API keys. `section` is the id of the one to start with. */
export function ModelsSettingsPage({ section }: { section?: string }) {
  const { t } = useLocale();
  // Runs only on the first render, so a later change of section doesn't move the selection. An
  // absent or unknown id falls back to 'openai'.
  const [selectedId, setSelectedId] = useState(() => SECTIONS.find((id) => id === section) ?? 'openai');
  const providerConfigs = useModelsStore((state) => state.providerConfigs);
  const searchKey = useSearchSettingsStore(storedSearchKey);
  // Undefined for web search, which isn't in the list of providers. That is how the panel is
  // chosen below.
  const selected = OWN_KEY_PROVIDERS.find(({ id }) => id === selectedId);
  return (
    <div className="settings-models">
      <nav aria-label={t('settings.models.title')} className="settings-key-rail">
        {OWN_KEY_PROVIDERS.map(({ id }) => (
          <ProviderRailButton
            key={id}
            icon={<ProviderIcon provider={id} size={16} />}
            name={t(`settings.models.provider.${id}`)}
            stored={providerConfigs[id]}
            isSelected={id === selectedId}
            onSelect={() => setSelectedId(id)}
          />
        ))}
        <hr />
        <ProviderRailButton
          icon={<AppIcon name="globe" size={16} />}
          name={t('chat.input.plus.web_search')}
          stored={searchKey}
          isSelected={selectedId === WEB_SEARCH}
          onSelect={() => setSelectedId(WEB_SEARCH)}
        />
      </nav>
      {/* Each provider has its own panel, so that the result of an action never appears at another provider. */}
      {selected ? <ProviderSettingsPanel key={selectedId} provider={selected} /> : <WebSearchKeyPanel />}
    </div>
  );
}

interface ProviderRailButtonProps {
  icon: ReactNode;
  name: string;
  /**
   * Undefined if nothing is stored, which shows no dot. An entry with an empty key does get one,
   * to ask for the key again.
   */
  stored: StoredKey | undefined;
  isSelected: boolean;
  onSelect: () => void;
}

function ProviderRailButton({ icon, name, stored, isSelected, onSelect }: ProviderRailButtonProps) {
  const { t } = useLocale();
  // Covers only what is stored, so a running or failed verification shows in the panel's header
  // but not here.
  const status = storedKeyStatus(stored);
  return (
    <button
      type="button"
      className="qv-nav-row"
      aria-current={isSelected ? 'page' : undefined}
      onClick={() => {
        onSelect();
        // Focus stays on the button while the panel beside it changes, so the new selection is
        // announced.
        announce(name);
      }}
    >
      {icon}
      <span className="qv-truncate">{name}</span>
      {status !== 'status_not_configured' && (
        <span className="settings-key-dot" data-status={status}>
          <span className="qv-visually-hidden">{t(`settings.models.${status}`)}</span>
        </span>
      )}
    </button>
  );
}

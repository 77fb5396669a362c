import { useState } from 'react';
import { useChatStore } from '../../../chat/chatStore';
import { groupByProvider, type ProviderGroup, searchModels } from '../../../chat/models/modelLists';
import { useModelsStore } from '../../../chat/models/modelsStore';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { useLocale } from '../../../i18n/localeStore';
import { translate } from '../../../i18n/translate';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { SearchField } from '../../../kit/SearchField';
import { ModelRow } from './ModelRow';
import { listOwnKeyModels, type ModelScope } from './modelMenuLists';
import type { ModelRowHover } from './useModelDescriptionCard';

const SEARCH_FROM_MODELS = 8;
const COLLAPSE_FROM_MODELS = 8;
const COLLAPSED_MODELS = 6;

interface MyModelsListProps {
  scope: ModelScope;
  hoverOf: (model: ModelDescriptor) => ModelRowHover;
  onChoose: (model: ModelDescriptor) => void;
  onConfigure: () => void;
}

/** The models that can be used with the user's own keys, by provider. */
export function MyModelsList({ scope, hoverOf, onChoose, onConfigure }: MyModelsListProps) {
  const { t } = useLocale();
  const { catalog, providerConfigs } = useModelsStore();
  const currentModelId = useChatStore((state) => state.currentModel.id);
  const [query, setQuery] = useState('');
  const [expandedProviders, setExpandedProviders] = useState<readonly string[]>([]);
  const { usable, canConfigureMore } = listOwnKeyModels(catalog, scope, providerConfigs);
  const found = searchModels(usable, query);
  const isSearching = query.trim() !== '';

  function rowsOf({ provider, models }: ProviderGroup) {
    const isLong = !isSearching && models.length >= COLLAPSE_FROM_MODELS;
    const isExpanded = expandedProviders.includes(provider);
    const toggle = () =>
      setExpandedProviders((all) => (isExpanded ? all.filter((it) => it !== provider) : [...all, provider]));
    return (
      <section key={provider}>
        <h3 className="qv-model-menu-provider">
          <ProviderIcon provider={provider} size={14} />
          <span className="qv-truncate">{translate(`settings.models.provider.${provider}`)}</span>
          <span>{models.length}</span>
        </h3>
        {models.slice(0, isLong && !isExpanded ? COLLAPSED_MODELS : undefined).map((model) => (
          <ModelRow
            key={model.id}
            model={model}
            isCurrent={model.id === currentModelId}
            hover={hoverOf(model)}
            onChoose={onChoose}
          />
        ))}
        {isLong && (
          <button type="button" className="qv-menu-item qv-model-menu-more" onClick={toggle}>
            <AppIcon name={isExpanded ? 'chevronUp' : 'chevronDown'} size={14} />
            {isExpanded
              ? t('model_selector.show_fewer_models')
              : t('model_selector.show_all_models', { count: models.length })}
          </button>
        )}
      </section>
    );
  }

  return (
    <>
      <div className="qv-menu-heading">
        <AppIcon name="key" size={12} />
        {t('model_selector.section.api_keys')}
      </div>
      {usable.length >= SEARCH_FROM_MODELS && (
        <SearchField autoFocus value={query} onChange={setQuery} placeholder={t('model_selector.search_placeholder')} />
      )}
      <div className="qv-model-menu-scroll scrollbar-in-menu">
        {groupByProvider(found).map(rowsOf)}
        {usable.length > 0 && found.length === 0 && (
          <p className="qv-model-menu-empty">{t('model_selector.search_no_results')}</p>
        )}
        {canConfigureMore && (
          <button type="button" className="qv-menu-item" onClick={onConfigure}>
            <AppIcon name="key" size={15} />
            <span className="qv-menu-item-label">{t('model_selector.configure_api_keys')}</span>
            <AppIcon name="chevronRight" size={14} className="qv-menu-item-arrow" />
          </button>
        )}
      </div>
    </>
  );
}

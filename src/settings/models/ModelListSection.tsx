import type { ReactNode } from 'react';
import { useUsableModels } from '../../chat/models/modelAccess';
import { discoveredModelId } from '../../chat/models/modelIds';
import { isVisibleModelId } from '../../chat/models/modelOrder';
import { useModelsStore } from '../../chat/models/modelsStore';
import type { OwnKeyProviderId } from '../../chat/providers/providers';
import type { DiscoveredModel } from '../../foundation/records/model';
import { formatTokenCapacity } from '../../foundation/text/formatTokenCapacity';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { BUILT_IN_MODELS } from './builtInModels';
import { CapabilityBadge } from './CapabilityBadge';
import { ModelRow } from './ModelRow';
import './ModelListSection.css';

interface DiscoveredModelsSectionProps {
  provider: OwnKeyProviderId;
  models?: readonly DiscoveredModel[];
}

/** The models that the key gives access to, except those that the app describes itself. */
export function DiscoveredModelsSection({ provider, models = [] }: DiscoveredModelsSectionProps) {
  const { t } = useLocale();
  const { catalog } = useModelsStore();
  const isReady = useIsModelReady(provider);
  const builtInIds = builtInModelsOf(provider).map(({ modelId }) => modelId.toLowerCase());
  // The catalogue omits models that the provider still lists but has replaced.
  const isOffered = (modelId: string) => catalog.some(({ id }) => id === discoveredModelId(provider, modelId));
  const shownModels = models.filter(({ modelId }) => isOffered(modelId) && !builtInIds.includes(modelId.toLowerCase()));
  if (shownModels.length === 0) return null;
  return (
    <ModelListSection
      title={t('settings.models.discovered_models')}
      hint={t('settings.models.discovered_models_hint')}
      count={shownModels.length}
    >
      {shownModels.map((model) => (
        <ModelRow key={model.modelId} provider={provider} isReady={isReady(model.modelId)} {...model}>
          <CapabilityBadge capability={model.capabilities[0]} />
        </ModelRow>
      ))}
    </ModelListSection>
  );
}

/** The provider's models that the app describes, which are shown even before there is a key. */
export function SupportedModelsSection({ provider }: { provider: OwnKeyProviderId }) {
  const { t } = useLocale();
  const isReady = useIsModelReady(provider);
  const models = builtInModelsOf(provider);
  return (
    <ModelListSection
      title={t('settings.models.supported_models')}
      hint={t('settings.models.supported_models_hint')}
      count={models.length}
    >
      {models.map((model) => (
        <ModelRow key={model.modelId} isReady={isReady(model.modelId)} {...model}>
          <CapabilityBadge capability={model.type} />
          <span className="qv-badge">{formatTokenCapacity(model.contextWindow)}</span>
        </ModelRow>
      ))}
    </ModelListSection>
  );
}

interface ModelListSectionProps {
  title: string;
  hint: string;
  count: number;
  children: ReactNode;
}

/** A list that can be collapsed, because some keys give access to a hundred models. */
function ModelListSection({ title, hint, count, children }: ModelListSectionProps) {
  return (
    <details open className="settings-models-section">
      <summary className="settings-models-heading">
        <h3 className="qv-section-title">{title}</h3>
        <span className="qv-badge">{count}</span>
        <AppIcon name="chevronDown" size={14} />
      </summary>
      <p className="settings-description">{hint}</p>
      <ul className="settings-section-card settings-model-list">{children}</ul>
    </details>
  );
}

function builtInModelsOf(provider: OwnKeyProviderId) {
  return BUILT_IN_MODELS.filter((model) => model.provider === provider && isVisibleModelId(model.modelId));
}

/**
 * Returns a function that checks whether a model can be used. If the catalogue lacks the model, the provider has to
 * list it first.
 */
function useIsModelReady(provider: OwnKeyProviderId) {
  const usable = [...useUsableModels('text'), ...useUsableModels('image')].map(({ id }) => id);
  return (modelId: string) => usable.includes(modelId) || usable.includes(discoveredModelId(provider, modelId));
}

import { useState } from 'react';
import { isVisibleModelId } from '../../chat/models/modelOrder';
import type { OwnKeyProviderId } from '../../chat/providers/providers';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { AddCustomModelDialog } from './AddCustomModelDialog';
import { ModelRow } from './ModelRow';
import type { ProviderSettings } from './useProviderSettings';

interface CustomModelsSectionProps {
  provider: OwnKeyProviderId;
  settings: ProviderSettings;
}

/** The models that the user has added by their ids. */
export function CustomModelsSection({ provider, settings }: CustomModelsSectionProps) {
  const { t } = useLocale();
  const [isAdding, setIsAdding] = useState(false);
  const { customModels, changeCustomModels, work } = settings;
  // Also locked while a key is verified, because that stores the models as they were when it began.
  const isLocked = work !== null;
  const shownModels = customModels.filter(({ modelId }) => isVisibleModelId(modelId));

  return (
    <section className="settings-models-section">
      <div className="settings-models-heading">
        <h3 className="qv-section-title">{t('settings.models.my_models')}</h3>
        {shownModels.length > 0 && <span className="qv-badge">{shownModels.length}</span>}
        <Button size="small" icon="plus" disabled={isLocked} onClick={() => setIsAdding(true)}>
          {t('settings.models.add_model_button')}
        </Button>
      </div>
      {shownModels.length > 0 && (
        <ul className="settings-section-card settings-model-list">
          {shownModels.map((model) => (
            <ModelRow key={model.modelId} provider={provider} {...model}>
              <TooltipIconButton
                icon="trash"
                label={t('settings.models.remove_button')}
                disabled={isLocked}
                onClick={() => changeCustomModels(customModels.filter((other) => other !== model))}
              />
            </ModelRow>
          ))}
        </ul>
      )}
      {isAdding && (
        <AddCustomModelDialog
          provider={provider}
          onClose={() => setIsAdding(false)}
          onAdd={(model) => {
            const others = customModels.filter(({ modelId }) => modelId !== model.modelId);
            void changeCustomModels([...others, model]);
          }}
        />
      )}
    </section>
  );
}

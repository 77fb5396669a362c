import { useState } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { CustomModel } from '../../foundation/records/model';
import { useLocale } from '../../i18n/localeStore';
import { FormDialog } from '../../kit/dialogs/FormDialog';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { SettingsToggleRow } from '../blocks/SettingsRow';
import './AddCustomModelDialog.css';

interface AddCustomModelDialogProps {
  provider: string;
  onClose: () => void;
  onAdd: (model: CustomModel) => void;
}

export function AddCustomModelDialog({ provider, onClose, onAdd }: AddCustomModelDialogProps) {
  const { t } = useLocale();
  const [modelId, setModelId] = useState('');
  const [displayName, setDisplayName] = useState('');
  const [supportsThinking, setSupportsThinking] = useState(false);
  const id = modelId.trim();

  return (
    <FormDialog
      title={
        <span className="settings-add-model-title">
          <ProviderIcon provider={provider} size={18} />
          {t('settings.models.add_model_button')}
        </span>
      }
      submitLabel={t('settings.models.add_confirm')}
      cancelLabel={t('settings.models.add_cancel')}
      canSubmit={id !== ''}
      onSubmit={() => ({ modelId: id, displayName: displayName.trim() || id, supportsThinking })}
      onDone={onAdd}
      holdsInput={false}
      width={380}
      className="settings-add-model"
      onClose={onClose}
    >
      <label>
        <span className="qv-field-label">
          {t('settings.models.add_model_id')} <span aria-hidden>*</span>
        </span>
        <input
          type="text"
          required
          data-initial-focus
          className="qv-field"
          spellCheck={false}
          placeholder="ep-xxxxx / deepseek-r1-250120"
          value={modelId}
          onChange={(event) => setModelId(event.currentTarget.value)}
        />
      </label>
      <label>
        <span className="qv-field-label">{t('settings.models.add_model_name')}</span>
        <input
          type="text"
          className="qv-field"
          spellCheck={false}
          placeholder="My DeepSeek R1"
          value={displayName}
          onChange={(event) => setDisplayName(event.currentTarget.value)}
        />
      </label>
      <SettingsToggleRow
        label={t('settings.models.supports_thinking')}
        description={t('settings.models.supports_thinking_hint')}
        checked={supportsThinking}
        onChange={setSupportsThinking}
      />
      <TooltipIconButton icon="close" label={t('common.close')} onClick={onClose} />
    </FormDialog>
  );
}

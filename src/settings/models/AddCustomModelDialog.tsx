import { type FormEvent, useId, useState } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { CustomModel } from '../../foundation/records/model';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { TooltipIconButton } from '../../kit/TooltipIconButton';
import { SettingsToggleRow } from '../blocks/SettingsRow';
import './AddCustomModelDialog.css';

interface AddCustomModelDialogProps {
  provider: string;
  onClose: () => void;
  onAdd: (model: CustomModel) => void;
}

export function AddCustomModelDialog({ provider, onClose, onAdd }: AddCustomModelDialogProps) {
  const { t } = useLocale();
  const titleId = useId();
  const [modelId, setModelId] = useState('');
  const [displayName, setDisplayName] = useState('');
  const [supportsThinking, setSupportsThinking] = useState(false);
  const id = modelId.trim();

  function add(event: FormEvent) {
    event.preventDefault();
    if (id) onAdd({ modelId: id, displayName: displayName.trim() || id, supportsThinking });
  }

  return (
    <Dialog labelledBy={titleId} width={380} onClose={onClose}>
      <form className="settings-add-model" onSubmit={add}>
        <div className="settings-add-model-title">
          <ProviderIcon provider={provider} size={18} />
          <h2 id={titleId} className="qv-dialog-title">
            {t('settings.models.add_model_button')}
          </h2>
          <TooltipIconButton icon="close" label={t('common.close')} onClick={onClose} />
        </div>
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
        <div className="qv-dialog-actions">
          <Button onClick={onClose}>{t('settings.models.add_cancel')}</Button>
          <Button type="submit" variant="primary" disabled={id === ''}>
            {t('settings.models.add_confirm')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

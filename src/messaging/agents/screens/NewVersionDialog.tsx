import { type FormEvent, useId, useState } from 'react';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import { createRandomId } from '../../../foundation/ids';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { Dialog } from '../../../kit/Dialog';
import { MenuSelect } from '../../MenuSelect';
import type { AgentVersion } from '../../wire/agents';
import { useImAgentStore } from '../agentStore';
import { useCloudTextModels } from './agentModels';
import { agentVersionInput } from './agentVersionInput';
import '../../screens/dialogs.css';
import './AgentDialogs.css';

interface NewVersionDialogProps {
  definitionId: string;
  /** What the new one starts from. */
  base: AgentVersion | undefined;
  onClose: () => void;
}

export function NewVersionDialog({ definitionId, base, onClose }: NewVersionDialogProps) {
  const { t } = useLocale();
  const titleId = useId();
  const models = useCloudTextModels();
  const [prompt, setPrompt] = useState(base?.system_prompt ?? '');
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [state, setState] = useState<'idle' | 'saving' | 'failed'>('idle');
  const [intentId] = useState(createRandomId);
  /** It can be made and then not become the active one: pressing again must not make a second. */
  const [made, setMade] = useState<{ content: string; versionId: string } | null>(null);
  const model =
    models.find(({ id }) => id === chosenId) ??
    models.find(({ id, cloudModelId }) => id === `cloud-${base?.model_id}` || cloudModelId === base?.model_id) ??
    models[0];

  async function save(event: FormEvent) {
    event.preventDefault();
    const form = event.currentTarget;
    if (!model || !prompt.trim() || state === 'saving') return;
    setState('saving');
    const { appendVersion, activateVersion } = useImAgentStore.getState();
    const input = agentVersionInput(model, prompt);
    const content = JSON.stringify(input);
    const versionId = made?.content === content ? made.versionId : await appendVersion(definitionId, input, intentId);
    if (versionId) setMade({ content, versionId });
    const isActive = versionId !== null && (await activateVersion(definitionId, versionId, intentId));
    if (!isActive) setState('failed');
    // Whoever has left it meanwhile may be writing the next one.
    else if (form.isConnected) onClose();
  }

  return (
    <Dialog
      labelledBy={titleId}
      width={460}
      className="qv-im-dialog qv-agent-version-dialog"
      holdsInput
      onClose={onClose}
    >
      <h2 id={titleId} className="qv-dialog-title">
        {t('messages.agent.version_title')}
      </h2>
      <p className="qv-dialog-message">{t('messages.agent.version_body')}</p>
      <form onSubmit={save}>
        <MenuSelect
          label={t('messages.agent.model_label')}
          value={model?.id ?? ''}
          onChange={setChosenId}
          options={models.map(({ id, provider, displayName }) => ({
            value: id,
            label: (
              <span className="qv-agent-version-model">
                <ProviderIcon provider={provider} size={16} />
                {displayName}
              </span>
            ),
          }))}
        />
        <label className="qv-field-label qv-agent-prompt-field">
          {t('messages.agent.system_prompt')}
          <textarea
            className="qv-field qv-agent-prompt"
            data-initial-focus
            dir="auto"
            value={prompt}
            placeholder={t('messages.agent.prompt_placeholder')}
            onChange={(event) => setPrompt(event.target.value)}
          />
        </label>
        <p className="qv-field-error qv-im-fault" role="alert">
          {state === 'failed' && t('messages.agent.save_failed')}
        </p>
        <div className="qv-dialog-actions">
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button variant="primary" type="submit" busy={state === 'saving'} disabled={!model || !prompt.trim()}>
            {state === 'saving' ? t('messages.agent.saving') : t('messages.agent.save_version')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

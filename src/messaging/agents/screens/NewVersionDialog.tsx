/*
 * Saves a changed model or prompt as a new version of an existing Agent. Saving takes two store
 * calls, appending the version and then activating it, and either can fail. The dialog therefore
 * remembers a version that was appended, so that a retry can go straight to the activation.
 */
import { useRef, useState } from 'react';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import { createRandomId } from '../../../foundation/ids';
import { useLocale } from '../../../i18n/localeStore';
import { FormDialog } from '../../../kit/dialogs/FormDialog';
import { Select } from '../../../kit/menus/Select';
import type { AgentVersion } from '../../wire/agents';
import { useImAgentStore } from '../agentStore';
import { AgentPromptField, promptExcess } from './AgentPromptField';
import { useCloudTextModels } from './agentModels';
import { agentVersionInput } from './agentVersionInput';
import '../../screens/steps.css';
import './AgentDialogs.css';

interface NewVersionDialogProps {
  definitionId: string;
  /** The version to start from. */
  base: AgentVersion | undefined;
  onClose: () => void;
}

export function NewVersionDialog({ definitionId, base, onClose }: NewVersionDialogProps) {
  const { t } = useLocale();
  const models = useCloudTextModels();
  // `base` only supplies the starting text. A later change of that prop doesn't overwrite what the
  // user has typed.
  const [prompt, setPrompt] = useState(base?.system_prompt ?? '');
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const [intentId] = useState(createRandomId);
  /** The version that was created, if it couldn't be activated: trying again must not create a second one. */
  const [made, setMade] = useState<{ content: string; versionId: string } | null>(null);
  // The user's choice wins, then the base version's model, then the first in the list. A base
  // `model_id` of `m1` matches a model whose id is `cloud-m1` or whose `cloudModelId` is `m1`.
  const model =
    models.find(({ id }) => id === chosenId) ??
    models.find(({ id, cloudModelId }) => id === `cloud-${base?.model_id}` || cloudModelId === base?.model_id) ??
    models[0];

  // A ref, because `save` must see a close that happens while it is waiting; a state value would
  // be the one from the render that started it.
  const isCancelled = useRef(false);

  async function save() {
    if (!model) return;
    setHasFailed(false);
    const { appendVersion, activateVersion } = useImAgentStore.getState();
    const input = agentVersionInput(model, prompt);
    const content = JSON.stringify(input);
    // The serialized input tells whether the earlier version still matches the form. If the user
    // has changed the model or prompt since, the strings differ and a new version is appended.
    const versionId = made?.content === content ? made.versionId : await appendVersion(definitionId, input, intentId);
    // Closing the dialog during the append stops here, so the new version isn't activated. A close
    // during the activation no longer has an effect on it.
    if (isCancelled.current) return;
    // Recorded before the activation starts, so the id is kept if that fails.
    if (versionId) setMade({ content, versionId });
    const isActive = versionId !== null && (await activateVersion(definitionId, versionId, intentId));
    setHasFailed(!isActive);
    return isActive;
  }

  return (
    <FormDialog
      title={t('messages.agent.version_title')}
      message={t('messages.agent.version_body')}
      fault={hasFailed ? t('messages.agent.save_failed') : ''}
      submitLabel={t('messages.agent.save_version')}
      busyLabel={t('messages.agent.saving')}
      canSubmit={model !== undefined && prompt.trim() !== '' && promptExcess(prompt) <= 0}
      onSubmit={save}
      width={460}
      className="qv-steps"
      onClose={() => {
        isCancelled.current = true;
        onClose();
      }}
    >
      <div>
        <span className="qv-field-label">{t('messages.agent.model_label')}</span>
        <Select
          ariaLabel={t('messages.agent.model_label')}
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
      </div>
      <AgentPromptField label={t('messages.agent.system_prompt')} prompt={prompt} onChange={setPrompt} />
    </FormDialog>
  );
}

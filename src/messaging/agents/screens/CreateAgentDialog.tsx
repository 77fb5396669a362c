import { type FormEvent, useId, useState } from 'react';
import { createRandomId } from '../../../foundation/ids';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/AppIcon';
import { Button } from '../../../kit/Button';
import { Dialog } from '../../../kit/Dialog';
import { useImAgentStore } from '../agentStore';
import { useCloudTextModels } from './agentModels';
import { agentVersionInput, VERSION_POLICIES } from './agentVersionInput';
import { ModelChoice } from './ModelChoice';
import { startAgentChat } from './startAgentChat';
import '../../screens/dialogs.css';
import './AgentDialogs.css';

const LIMITS = { name: 80, description: 1_024, prompt: 65_536 };
const STEPS = 3;

/** Who the Agent is, which model answers for it, and how it behaves. */
export function CreateAgentDialog({ onClose }: { onClose: () => void }) {
  const { t } = useLocale();
  const titleId = useId();
  const models = useCloudTextModels();
  const [step, setStep] = useState(1);
  const [draft, setDraft] = useState({ name: '', description: '', prompt: '' });
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [state, setState] = useState<'idle' | 'saving' | 'failed'>('idle');
  // One wish: pressing again after a failure must not make a second Agent.
  const [intentId] = useState(createRandomId);
  const model = models.find(({ id }) => id === chosenId) ?? models[0];
  const canGoOn = [draft.name.trim(), model, model && draft.prompt.trim()][step - 1];
  const change = (changes: Partial<typeof draft>) => setDraft({ ...draft, ...changes });

  async function goOn(event: FormEvent) {
    event.preventDefault();
    if (!canGoOn || !model || state === 'saving') return;
    if (step < STEPS) {
      setStep(step + 1);
      return;
    }
    const form = event.currentTarget;
    setState('saving');
    const definitionId = await useImAgentStore.getState().createAgent({
      intentId,
      name: draft.name.trim(),
      description: draft.description.trim(),
      version: agentVersionInput(model, draft.prompt),
    });
    setState(definitionId ? 'idle' : 'failed');
    // Whoever has left it meanwhile finds the Agent in the list.
    if (!definitionId || !form.isConnected) return;
    onClose();
    void startAgentChat(definitionId);
  }

  return (
    <Dialog
      labelledBy={titleId}
      width={432}
      className="qv-im-dialog is-steps qv-agent-dialog"
      holdsInput
      onClose={onClose}
    >
      <p className="qv-dialog-step">{t('messages.agent.step', { current: step, total: STEPS })}</p>
      <form onSubmit={goOn}>
        {step === 1 && (
          <>
            <Heading id={titleId} title={t('messages.agent.create_title')} body={t('messages.agent.create_body')} />
            <label className="qv-field-label">
              {t('messages.agent.name_label')}
              <input
                className="qv-field"
                autoFocus
                dir="auto"
                value={draft.name}
                maxLength={LIMITS.name}
                placeholder={t('messages.agent.name_placeholder')}
                onChange={(event) => change({ name: event.target.value })}
              />
            </label>
            <label className="qv-field-label">
              {t('messages.agent.description_label')}
              <textarea
                className="qv-field"
                rows={3}
                dir="auto"
                value={draft.description}
                maxLength={LIMITS.description}
                placeholder={t('messages.agent.description_placeholder')}
                onChange={(event) => change({ description: event.target.value })}
              />
            </label>
            <p className="qv-field-hint">
              <AppIcon name="lock" size={12} />
              {t('messages.agent.private_label')}
            </p>
          </>
        )}
        {step === 2 && (
          <>
            <Heading id={titleId} title={t('messages.agent.model')} body={t('messages.agent.model_body')} />
            <ModelChoice models={models} chosenId={model?.id ?? null} onChoose={setChosenId} />
          </>
        )}
        {step === 3 && (
          <>
            <Heading
              id={titleId}
              title={t('messages.agent.system_prompt')}
              body={t('messages.agent.prompt_private_note')}
            />
            <textarea
              className="qv-field qv-agent-prompt"
              autoFocus
              dir="auto"
              aria-label={t('messages.agent.system_prompt')}
              value={draft.prompt}
              maxLength={LIMITS.prompt}
              placeholder={t('messages.agent.prompt_placeholder')}
              onChange={(event) => change({ prompt: event.target.value })}
            />
            <ul className="qv-agent-facts">
              <li>{t('messages.agent.context_value', { count: VERSION_POLICIES.context_policy.max_messages })}</li>
              <li>{t('messages.agent.memory_none')}</li>
              <li>{t('messages.agent.skills_none')}</li>
            </ul>
            <p className="qv-field-error qv-im-fault" role="alert">
              {state === 'failed' && t('messages.agent.save_failed')}
            </p>
          </>
        )}
        <div className="qv-dialog-actions">
          {step > 1 && (
            <Button variant="quiet" className="is-start" onClick={() => setStep(step - 1)}>
              {t('messages.agent.back')}
            </Button>
          )}
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button variant="primary" type="submit" busy={state === 'saving'} disabled={!canGoOn}>
            {step < STEPS
              ? t('messages.agent.next')
              : state === 'saving'
                ? t('messages.agent.saving')
                : t('messages.agent.create')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

function Heading({ id, title, body }: { id: string; title: string; body: string }) {
  return (
    <>
      <h2 id={id} className="qv-dialog-title">
        {title}
      </h2>
      <p className="qv-dialog-message">{body}</p>
    </>
  );
}

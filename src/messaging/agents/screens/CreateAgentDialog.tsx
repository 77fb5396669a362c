/*
 * Collects what a new Agent needs in three steps inside one form dialog, then creates it and
 * starts a chat with it. The draft and the chosen model live in the dialog, not in the steps, so
 * going back and forth loses nothing. The form's submit button has two jobs: it moves on until the
 * last step, and only there does it call the store.
 */
import { useEffect, useRef, useState } from 'react';
import { createRandomId } from '../../../foundation/ids';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { FormDialog } from '../../../kit/dialogs/FormDialog';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { useImAgentStore } from '../agentStore';
import { AgentPromptField, promptExcess } from './AgentPromptField';
import { useCloudTextModels } from './agentModels';
import { agentVersionInput, VERSION_POLICIES } from './agentVersionInput';
import { ModelChoice } from './ModelChoice';
import { startAgentChat } from './startAgentChat';
import '../../screens/steps.css';
import './AgentDialogs.css';

/**
 * Enforced by the inputs' `maxLength`, which counts UTF-16 code units, so an emoji can use up two
 * or more.
 */
const LIMITS = { name: 80, description: 1_024 };
const STEPS = 3;

/** Three steps: the Agent's name and description, its model, and its system prompt. */
export function CreateAgentDialog({ onClose }: { onClose: () => void }) {
  const { t } = useLocale();
  const models = useCloudTextModels();
  const [step, setStep] = useState(1);
  const [draft, setDraft] = useState({ name: '', description: '', prompt: '' });
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  // Idempotency key: trying again after a failure must not create a second Agent.
  const [intentId] = useState(createRandomId);
  // The intersection type lets one ref serve the name input in step 1 and the prompt's textarea in
  // step 3. Step 2 attaches nothing to it, so the effect below does nothing there and
  // `ModelChoice` sets the focus itself.
  const firstField = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: focuses the first field of each step
  useEffect(() => firstField.current?.focus(), [step]);
  // The first model is the default until the user chooses, and also the fallback if the chosen one
  // drops out of the list. With no models this is undefined, which blocks step 2.
  const model = models.find(({ id }) => id === chosenId) ?? models[0];
  // One condition per step, picked by `step - 1`: a name that isn't blank, a model, and then a
  // prompt that isn't blank and fits the byte limit. The last one tests the model again, since the
  // list may have changed since step 2.
  const canGoOn = [draft.name.trim(), model, model && draft.prompt.trim() && promptExcess(draft.prompt) <= 0][step - 1];
  const change = (changes: Partial<typeof draft>) => setDraft({ ...draft, ...changes });
  const heading = [
    { title: t('messages.agent.create_title'), message: t('messages.agent.create_body') },
    { title: t('messages.agent.model'), message: t('messages.agent.model_body') },
    { title: t('messages.agent.system_prompt'), message: t('messages.agent.prompt_private_note') },
  ][step - 1];

  async function submit() {
    // Before the last step this only advances and returns null, so nothing is created. If the
    // models vanish in step 3, `Math.min(4, 3)` keeps the user there instead of calling the store
    // without a model.
    if (step < STEPS || !model) {
      setStep(Math.min(step + 1, STEPS));
      return null;
    }
    // Clears the message of an earlier attempt before the new one starts.
    setHasFailed(false);
    const definitionId = await useImAgentStore.getState().createAgent({
      intentId,
      name: draft.name.trim(),
      description: draft.description.trim(),
      version: agentVersionInput(model, draft.prompt),
    });
    // An empty result counts as a failure: the dialog shows the fault, and the draft and
    // `intentId` stay as they were for the next attempt.
    setHasFailed(!definitionId);
    return definitionId;
  }

  return (
    <FormDialog
      title={heading?.title}
      message={heading?.message}
      step={t('messages.agent.step', { current: step, total: STEPS })}
      fault={hasFailed ? t('messages.agent.save_failed') : ''}
      submitLabel={step < STEPS ? t('messages.agent.next') : t('messages.agent.create')}
      busyLabel={step < STEPS ? undefined : t('messages.agent.saving')}
      canSubmit={Boolean(canGoOn)}
      onSubmit={submit}
      onDone={(definitionId) => void startAgentChat(definitionId)}
      startAction={
        step > 1 && (
          <Button variant="quiet" onClick={() => setStep(step - 1)}>
            {t('messages.agent.back')}
          </Button>
        )
      }
      width={432}
      className="qv-steps qv-agent-dialog"
      onClose={onClose}
    >
      {step === 1 && (
        <>
          <label>
            <span className="qv-field-label">{t('messages.agent.name_label')}</span>
            <input
              className="qv-field"
              ref={firstField}
              dir="auto"
              value={draft.name}
              maxLength={LIMITS.name}
              placeholder={t('messages.agent.name_placeholder')}
              onChange={(event) => change({ name: event.target.value })}
            />
          </label>
          <label>
            <span className="qv-field-label">{t('messages.agent.description_label')}</span>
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
          <p className="qv-field-hint qv-agent-private">
            <AppIcon name="lock" size={12} />
            {t('messages.agent.private_label')}
          </p>
        </>
      )}
      {step === 2 && <ModelChoice models={models} chosenId={model?.id ?? null} onChoose={setChosenId} />}
      {step === 3 && (
        <>
          <AgentPromptField field={firstField} prompt={draft.prompt} onChange={(prompt) => change({ prompt })} />
          <ul className="qv-agent-facts">
            <li>{t('messages.agent.context_value', { count: VERSION_POLICIES.context_policy.max_messages })}</li>
            <li>{t('messages.agent.memory_none')}</li>
            <li>{t('messages.agent.skills_none')}</li>
          </ul>
        </>
      )}
    </FormDialog>
  );
}

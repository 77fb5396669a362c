/*
 * Shows the terms under which an Agent works in a direct conversation and lets the user accept
 * them. The list of points and the allow button are separate components, so the dialog here and
 * the notice in an empty thread can both combine them. They read the same `AgentDirect` record,
 * and the readiness check on that record decides whether the dialog offers the allow button or
 * just a way to close. The button runs two store actions in a fixed order, consent and then
 * activation, and reports success through `onDone`.
 */
import { useId, useState } from 'react';
import { getLocale, useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { Dialog } from '../../../kit/dialogs/Dialog';
import { AppIcon, type AppIconName } from '../../../kit/icons/AppIcon';
import { messagesFeatures } from '../../conversationList';
import type { AgentDirect } from '../../wire/agents';
import { useImAgentStore } from '../agentStore';
import { useModelName } from './agentModels';
import './AgentPrivacy.css';

/** Lists what an Agent may see and use in a conversation. */
export function AgentPrivacyPoints({ direct }: { direct: AgentDirect }) {
  const { t } = useLocale();
  const { model_id: modelId, budget_policy: budget } = direct.disclosure;
  const modelName = useModelName(modelId);
  const format = (value: number, options?: Intl.NumberFormatOptions) =>
    new Intl.NumberFormat(getLocale(), options).format(value);
  // The icon name doubles as the React key below, so each point needs a different icon. The cost
  // limit arrives in millionths of a dollar: 250,000 becomes 0.25, shown as a US dollar amount in
  // the number format of the current locale.
  const points: readonly [AppIconName, string, string][] = [
    ['eye', t('messages.agent.direct_privacy'), t('messages.agent.direct_privacy_value')],
    ['shieldCheck', t('messages.agent.direct_permissions'), t('messages.agent.direct_permissions_value')],
    ['chat', t('messages.agent.behavior'), t('messages.agent.direct_auto')],
    [
      'stats',
      modelName,
      t('messages.agent.direct_budget', {
        input: format(budget.max_input_tokens),
        output: format(budget.max_output_tokens),
        seconds: format(budget.max_duration_seconds),
        cost: format(budget.max_cost_microusd / 1_000_000, { style: 'currency', currency: 'USD' }),
      }),
    ],
  ];
  return (
    <ul className="qv-agent-points">
      {points.map(([icon, title, text]) => (
        <li key={icon}>
          <AppIcon name={icon} size={16} />
          <div>
            <b>{title}</b>
            {text}
          </div>
        </li>
      ))}
    </ul>
  );
}

/**
 * One click allows the Agent to reply, and activates it. If only the activation fails, the next click repeats just
 * that.
 */
export function AllowAgentButton({ direct, onDone }: { direct: AgentDirect; onDone?: () => void }) {
  const { t } = useLocale();
  const [state, setState] = useState<'idle' | 'consenting' | 'activating' | 'failed'>('idle');
  const id = direct.conversation.id;
  const isAccepted = direct.consent_state === 'accepted';
  // This return has to stay below the hooks, because React needs the same hooks to run in the same
  // order on every render.
  if (!messagesFeatures().agentExecutionEnabled) return <p>{t('messages.agent.execution_off')}</p>;

  async function allow() {
    const { consentDirect, activateDirect } = useImAgentStore.getState();
    setState('consenting');
    // `isAccepted` comes from the record as last rendered, not from `state`. Once the record says
    // `accepted`, the short circuit skips `consentDirect` and goes straight on to activation.
    const isAllowed = isAccepted || (await consentDirect(id));
    if (isAllowed) setState('activating');
    // Without consent, `activateDirect` is not called and the state ends as `failed`, the same as
    // when the activation itself fails.
    const isActive = isAllowed && (await activateDirect(id));
    setState(isActive ? 'idle' : 'failed');
    if (isActive) onDone?.();
  }

  const labels = {
    consenting: t('messages.agent.direct_consenting'),
    activating: t('messages.agent.direct_activating'),
  };
  // Keeping this test in a constant also narrows `state` for TypeScript, so `labels` needs entries
  // for the two busy states only.
  const isBusy = state === 'consenting' || state === 'activating';
  return (
    <div className="qv-agent-allow">
      {isAccepted && !isBusy && (
        <p>
          <AppIcon name="check" size={15} strokeWidth={2} />
          {t('messages.agent.direct_consent_recorded')}
        </p>
      )}
      <Button variant="primary" size="large" data-initial-focus busy={isBusy} onClick={allow}>
        {isBusy ? labels[state] : isAccepted ? t('messages.agent.direct_activate') : t('messages.agent.direct_consent')}
      </Button>
      {state === 'failed' && (
        <p role="alert" className="qv-field-error">
          {t('messages.agent.direct_failed')}
        </p>
      )}
    </div>
  );
}

/**
 * Consent alone is not enough: an accepted conversation whose installation isn't `active` still
 * counts as not ready, so the user is offered the activation again.
 */
export const isAgentReady = ({ consent_state, agent_installation }: AgentDirect) =>
  consent_state === 'accepted' && agent_installation.state === 'active';

export function AgentPrivacyDialog({ direct, onClose }: { direct: AgentDirect; onClose: () => void }) {
  const { t } = useLocale();
  const titleId = useId();
  const isReady = isAgentReady(direct);
  const name = direct.conversation.peer.display_name;
  return (
    <Dialog labelledBy={titleId} width={460} className="qv-agent-privacy" onClose={onClose}>
      <h2 id={titleId} className="qv-dialog-title">
        {isReady ? t('messages.agent.review_privacy') : t('messages.agent.direct_title', { name })}
      </h2>
      <AgentPrivacyPoints direct={direct} />
      {isReady ? (
        <div className="qv-dialog-actions">
          <Button onClick={onClose}>{t('common.close')}</Button>
        </div>
      ) : (
        <AllowAgentButton direct={direct} onDone={onClose} />
      )}
    </Dialog>
  );
}

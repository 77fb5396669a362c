/*
 * Offers the models as a group of radio buttons. It keeps no choice of its own: the parent passes
 * `chosenId` and has to update it when `onChoose` reports a click.
 */
import { useEffect, useRef } from 'react';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { useLocale } from '../../../i18n/localeStore';

interface ModelChoiceProps {
  models: readonly ModelDescriptor[];
  chosenId: string | null;
  onChoose: (id: string) => void;
}

export function ModelChoice({ models, chosenId, onChoose }: ModelChoiceProps) {
  const { t } = useLocale();
  const choices = useRef<HTMLDivElement>(null);
  // Runs once, after mounting, so the focus starts on the checked model and isn't moved by later
  // choices. With an empty list there is no group element, and the optional chaining makes this a
  // no-op.
  useEffect(() => choices.current?.querySelector<HTMLElement>(':checked')?.focus(), []);
  if (models.length === 0) return <p className="qv-dialog-message">{t('messages.agent.model_empty')}</p>;
  return (
    <div ref={choices} className="qv-agent-models" role="radiogroup" aria-label={t('messages.agent.model_label')}>
      {models.map(({ id, provider, displayName }) => (
        <label key={id} className="qv-agent-model">
          <ProviderIcon provider={provider} size={18} />
          <span className="qv-truncate">{displayName}</span>
          <input
            type="radio"
            name="model"
            className="qv-radio"
            checked={id === chosenId}
            onChange={() => onChoose(id)}
          />
        </label>
      ))}
    </div>
  );
}

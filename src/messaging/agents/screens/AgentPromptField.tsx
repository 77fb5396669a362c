/*
 * Edits an Agent's system prompt and measures it against a size limit. The field shows the overrun
 * but doesn't block typing; the dialogs that use it call `promptExcess` themselves to disable
 * their submit button.
 */
import type { RefObject } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import './AgentDialogs.css';

const MAX_PROMPT_BYTES = 65_536;

/** Returns by how many bytes the instructions exceed the cloud's limit. */
export function promptExcess(prompt: string): number {
  // Counts UTF-8 bytes, not characters, and ignores surrounding white space. Zero or less fits:
  // 32,769 times "é" takes 65,538 bytes, which gives 2, and the field then shows -2.
  return new TextEncoder().encode(prompt.trim()).length - MAX_PROMPT_BYTES;
}

interface AgentPromptFieldProps {
  prompt: string;
  onChange: (prompt: string) => void;
  /** Shown above the field. */
  label?: string;
  field?: RefObject<HTMLTextAreaElement | null>;
}

export function AgentPromptField({ prompt, onChange, label, field }: AgentPromptFieldProps) {
  const { t } = useLocale();
  const excess = promptExcess(prompt);
  return (
    <label className="qv-agent-prompt-field">
      {label && <span className="qv-field-label">{label}</span>}
      <textarea
        className="qv-field qv-agent-prompt"
        ref={field}
        data-initial-focus
        dir="auto"
        aria-label={t('messages.agent.system_prompt')}
        value={prompt}
        placeholder={t('messages.agent.prompt_placeholder')}
        onChange={(event) => onChange(event.target.value)}
      />
      {excess > 0 && <span className="qv-im-excess">{-excess}</span>}
    </label>
  );
}

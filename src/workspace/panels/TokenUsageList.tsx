/*
 * Shows how many tokens a conversation has used. With several models, each gets a block with its
 * own subtotal, followed by one total. Otherwise there is a single list of prompt, completion and
 * total. The blocks count only what `usages` holds, while the total may come from the
 * conversation's record, so the subtotals can add up to less than the total.
 */
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import type { ModelUsage } from './collectModelUsage';
import { InspectorRow } from './InspectorSection';

interface TokenUsageListProps {
  /**
   * Either total may be missing, which counts as zero.
   */
  conversation: Pick<Conversation, 'totalInputTokens' | 'totalOutputTokens'>;
  usages: readonly ModelUsage[];
}

export function TokenUsageList({ conversation, usages }: TokenUsageListProps) {
  const { t, locale } = useLocale();
  const format = (tokens: number) => tokens.toLocaleString(locale);
  // Starts from 0, so an empty list of usages gives 0.
  const sum = (key: 'promptTokens' | 'completionTokens') => usages.reduce((total, usage) => total + usage[key], 0);
  // Replies that are deleted or not loaded still count in the conversation's own totals.
  const promptTokens = Math.max(conversation.totalInputTokens ?? 0, sum('promptTokens'));
  // Prompt and completion tokens are compared separately, so one may come from the record and the
  // other from the sum. With 900 recorded and two models at 300 and 400, the result is 900.
  // Without a record it is 700.
  const completionTokens = Math.max(conversation.totalOutputTokens ?? 0, sum('completionTokens'));
  const total = promptTokens + completionTokens;

  // A single usage takes the same branch as none, and shows the conversation's totals rather than
  // that model's own numbers. At a total of 0, the note appears in addition to the rows.
  return (
    <>
      {usages.length > 1 ? (
        <>
          {usages.map((usage) => (
            <section key={usage.modelId} className="qv-inspector-usage">
              <h4>
                <ProviderIcon provider={usage.provider} size={12} />
                <span className="qv-truncate">{usage.displayName}</span>
                <span className="qv-inspector-caption">
                  · {t('info.models.messages', { count: usage.messageCount })}
                </span>
              </h4>
              <dl>
                <InspectorRow label={t('info.usage.prompt')} value={format(usage.promptTokens)} />
                <InspectorRow label={t('info.usage.completion')} value={format(usage.completionTokens)} />
                <InspectorRow
                  bold
                  label={t('info.usage.subtotal')}
                  value={format(usage.promptTokens + usage.completionTokens)}
                />
              </dl>
            </section>
          ))}
          <dl className="qv-inspector-total">
            <InspectorRow bold label={t('info.usage.total')} value={t('info.usage.tokens', { count: format(total) })} />
          </dl>
        </>
      ) : (
        <dl>
          <InspectorRow label={t('info.usage.prompt_tokens')} value={format(promptTokens)} />
          <InspectorRow label={t('info.usage.completion_tokens')} value={format(completionTokens)} />
          <InspectorRow bold label={t('info.usage.total')} value={format(total)} />
        </dl>
      )}
      {total === 0 && <p className="qv-inspector-caption">{t('info.usage.no_data')}</p>}
    </>
  );
}

/*
 * Renders the facts about one conversation as a column of collapsible sections: instructions,
 * context usage, models, details and token usage. The conversation record arrives as a prop, while
 * the messages and the current model come from the chat store, so the prop has to be the
 * conversation that is selected there. One usage list, derived from the messages, feeds both the
 * model rows and the token list. The two small components at the end draw the models section from
 * that list or from its fallback.
 */
import { useMemo } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { useModelsStore } from '../../chat/models/modelsStore';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { ProviderRoster } from '../../committee/panel/ProviderRoster';
import { useContextUsage } from '../../composer/toolbar/contextUsage';
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { HelpTip } from '../../kit/tooltips/HelpTip';
import { useModelProfileCard } from '../../render/message/modelCard/useModelProfileCard';
import { ContextUsageMeter } from './ContextUsageMeter';
import { ConversationInstructionsEditor } from './ConversationInstructionsEditor';
import { collectModelUsage, type ModelUsage, unusedModel } from './collectModelUsage';
import { InspectorRow, InspectorSection } from './InspectorSection';
import { TokenUsageList } from './TokenUsageList';

export function InfoTab({ conversation }: { conversation: Conversation }) {
  const { t, locale } = useLocale();
  const messages = useChatStore((state) => state.currentMessages());
  const currentModel = useChatStore((state) => state.currentModel);
  const contextUsage = useContextUsage();
  // Undefined when the conversation has no project or the project isn't in the store. The project
  // row is then left out.
  const project = useChatStore((state) => state.projects.find(({ id }) => id === conversation.projectId));
  const catalog = useModelsStore((state) => state.catalog);
  // Depends on the model's id, not the object, so a new object for the same model doesn't cause
  // another pass over the messages.
  const usages = useMemo(
    () => collectModelUsage(messages, catalog, currentModel.id),
    [messages, catalog, currentModel.id],
  );
  // An empty list counts like a missing one, so at least one id remains and the models section
  // always has a row.
  const recordedModels = conversation.models?.length ? conversation.models : [currentModel.id];
  // The fallback is all or nothing: as soon as one model has usage, recorded models without usage
  // aren't listed. The token list below gets `usages` itself, so it never sees these placeholder
  // entries.
  const models = usages.length > 0 ? usages : recordedModels.map((id) => unusedModel(id, catalog));

  // Counts the messages that have one of the given roles. Other roles, such as system notes, stay
  // out of the totals below.
  const count = (...roles: string[]) => messages.filter(({ role }) => roles.includes(role)).length;
  const formatDate = (time: string) =>
    new Date(time).toLocaleString(locale, {
      year: 'numeric',
      month: 'short',
      day: 'numeric',
      hour: 'numeric',
      minute: '2-digit',
    });

  // The key gives each conversation its own editor instance, so state inside the editor can't
  // carry over to the next conversation. Turns are the smaller of the two role counts: with 3 user
  // and 2 assistant messages, the rows show 5 messages and 2 turns, because the last question has
  // no reply yet.
  return (
    <>
      <InspectorSection
        title={t('info.section.system_prompt')}
        icon="edit"
        trailing={<HelpTip tip={t('info.instructions.help_tip')} />}
      >
        <ConversationInstructionsEditor key={conversation.id} conversationId={conversation.id} />
      </InspectorSection>
      <InspectorSection title={t('info.section.context_usage')} icon="stats">
        <ContextUsageMeter usedTokens={contextUsage?.tokens ?? null} capacityTokens={contextUsage?.capacity ?? 0} />
      </InspectorSection>
      <InspectorSection title={t('info.section.models')} icon="brain">
        {models.length > 1 && <ModelUsageSummary models={models} />}
        {models.map((model) => (
          <ModelUsageRow key={model.modelId} model={model} isOnly={models.length === 1} />
        ))}
      </InspectorSection>
      <InspectorSection title={t('info.section.details')} icon="file">
        <dl>
          <InspectorRow label={t('info.details.created')} value={formatDate(conversation.createdAt)} />
          <InspectorRow label={t('info.details.last_active')} value={formatDate(conversation.updatedAt)} />
          <InspectorRow bold label={t('info.details.messages')} value={count('user', 'assistant')} />
          <InspectorRow bold label={t('info.details.turns')} value={Math.min(count('user'), count('assistant'))} />
          {project && (
            <InspectorRow
              label={t('info.details.project')}
              value={
                <>
                  <AppIcon name="folder" size={12} className="qv-inspector-project-icon" /> {project.name}
                </>
              }
            />
          )}
        </dl>
      </InspectorSection>
      <InspectorSection title={t('info.section.usage')} icon="receipt">
        <TokenUsageList conversation={conversation} usages={usages} />
      </InspectorSection>
    </>
  );
}

/**
 * Shown above the rows only when there are at least two models, since a single row already says
 * everything.
 */
function ModelUsageSummary({ models }: { models: readonly ModelUsage[] }) {
  const { t } = useLocale();
  const tiles = models.map(({ modelId, provider, displayName }) => ({ id: modelId, provider, title: displayName }));
  return (
    <p className="qv-inspector-models qv-inspector-caption" data-model-usage-summary>
      <ProviderRoster models={tiles} tileSize={24} overlap={5} />
      {t('info.models.count', { count: models.length })}
    </p>
  );
}

/**
 * A model that is alone gets a larger icon and its token count in the caption. With several
 * models, the tokens are left to the usage section. A model without messages shows only its name.
 */
function ModelUsageRow({ model, isOnly }: { model: ModelUsage; isOnly: boolean }) {
  const { t, locale } = useLocale();
  const { messageCount } = model;
  const tokens = model.promptTokens + model.completionTokens;
  const replies = isOnly
    ? `${messageCount} ${messageCount === 1 ? 'response' : 'responses'}`
    : t('info.models.messages', { count: messageCount });
  const { triggerProps, cardElement } = useModelProfileCard(model.modelId);
  // The ref is taken out of the props before they are spread, because the row sets it through a
  // callback of its own.
  const { ref, ...trigger } = triggerProps;
  return (
    <div
      {...trigger}
      ref={(element) => {
        // React passes null here when the row unmounts, which clears the ref. The braces keep the
        // callback from returning the element: the only thing a ref callback may return is a
        // cleanup function.
        ref.current = element;
      }}
      className={isOnly ? 'qv-inspector-model is-only' : 'qv-inspector-model'}
      data-model-usage-row={isOnly ? undefined : ''}
    >
      <ProviderIcon provider={model.provider} size={isOnly ? 20 : 16} />
      <span className="qv-truncate">{model.displayName}</span>
      {messageCount > 0 && (
        <span className="qv-inspector-caption">
          {replies}
          {isOnly && tokens > 0 && ` · ${t('info.usage.tokens', { count: tokens.toLocaleString(locale) })}`}
        </span>
      )}
      {cardElement}
    </div>
  );
}

/*
 * Renders a system message as a line between messages, in a form chosen by its content. Content
 * that parseBranchMarker can read becomes a button that leads to the source conversation. Other
 * content is taken as a change of model and shown with the provider's icon and a profile card.
 */
import type { ReactNode } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { Message } from '../../foundation/records/message';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { ACTION_TOOLTIP_DELAY_MS } from './actions/ActionTooltipButton';
import { providerForModelId } from './modelCard/modelIdentity';
import { useModelProfileCard } from './modelCard/useModelProfileCard';
import { type BranchInfo, parseBranchMarker } from './parseBranchMarker';
import './SystemMessageMarker.css';

/** A line between messages that marks the beginning of a branch or a change of the model. */
export function SystemMessageMarker({ message }: { message: Message }) {
  // For example, '__branch__{"sourceId":"c1","sourceTitle":"Tea"}' gives a button labelled Tea
  // that selects the conversation c1.
  const branch = parseBranchMarker(message.content);
  return branch ? <BranchMarker {...branch} /> : <ModelSwitchMarker message={message} />;
}

function BranchMarker({ sourceId, sourceTitle }: BranchInfo) {
  const { t } = useLocale();
  // Shares its delay with the action buttons, so that both kinds of tooltip appear at the same
  // pace.
  const tooltip = useDelayedTooltip(t('chat.branch.navigate_tooltip'), {
    placement: 'above',
    delayMs: ACTION_TOOLTIP_DELAY_MS,
  });
  return (
    <Marker>
      <AppIcon name="branch" size={14} />
      {t('chat.branch.from_label')}
      <button
        type="button"
        className="qv-branch-source qv-truncate"
        onClick={() => useChatStore.getState().selectConversation(sourceId)}
        {...tooltip.triggerProps}
      >
        {sourceTitle}
      </button>
      {tooltip.element}
    </Marker>
  );
}

/**
 * The name comes from the message text and not from the model id, so it is shown even if the id is
 * null. The English prefix is part of the stored text and is removed only at its start, where the
 * translated label replaces it; text without the prefix is shown whole.
 */
function ModelSwitchMarker({ message: { modelId, content } }: { message: Message }) {
  const { t } = useLocale();
  const { triggerProps, cardElement } = useModelProfileCard(modelId);
  return (
    <Marker>
      {t('chat.model_switch.label')}
      <span className="qv-switched-model" {...triggerProps}>
        <ProviderIcon provider={modelId ? providerForModelId(modelId) : 'zibbo'} size={14} />
        {content.replace(/^Switched to /, '')}
      </span>
      {cardElement}
    </Marker>
  );
}

function Marker({ children }: { children: ReactNode }) {
  return (
    <div className="qv-system-marker">
      <div>{children}</div>
    </div>
  );
}

import { memo, useRef } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { isDefaultTitle, shownTitle } from '../../chat/context/titles';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TypingDots } from '../../kit/TypingDots';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { useConversationMenu } from '../../workspace/pages/useConversationMenu';
import { overflowOf, useTitleReveal } from './useTitleReveal';
import './RecentConversationRow.css';

interface RecentConversationRowProps {
  conversation: Conversation;
  active: boolean;
  /** Whether the tab key stops at this row. Otherwise it would stop twice at every conversation of the list. */
  isTabStop: boolean;
  onSelect: (conversationId: string) => void;
}

/**
 * One conversation in the sidebar, with its current activity. Memoized, so that it renders only for its own changes.
 */
export const RecentConversationRow = memo(function RecentConversationRow({
  conversation,
  active,
  isTabStop,
  onSelect,
}: RecentConversationRowProps) {
  const { t } = useLocale();
  const { id } = conversation;
  const title = shownTitle(conversation.title);
  const isStreaming = useChatStore((state) => state.isConversationStreaming(id));
  const isTitleGenerating = useChatStore((state) => state.isTitleGenerating(id));
  const titleProvider = useChatStore((state) => state.getTitleGenerationProvider(id));
  const isUnread = useChatStore((state) => id in state.unreadConversations);

  const titleText = useRef<HTMLSpanElement>(null);
  const reveal = useTitleReveal(titleText, title);
  const tooltip = useDelayedTooltip(title);
  const menu = useConversationMenu(conversation, { align: 'end' });
  const isUntitled = isTitleGenerating && isDefaultTitle(title);

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the pointer only reveals the button's whole name */}
      <div className="qv-recent-row" onMouseEnter={reveal.start} onMouseLeave={reveal.stop}>
        <button
          type="button"
          className="qv-nav-row"
          data-conversation={id}
          tabIndex={isTabStop ? 0 : -1}
          aria-current={active ? 'page' : undefined}
          aria-label={isUntitled ? title : undefined}
          onClick={() => onSelect(id)}
          onFocus={(event) => {
            if (titleText.current && overflowOf(titleText.current) > 1) tooltip.triggerProps.onFocus(event);
          }}
          onBlur={tooltip.triggerProps.onBlur}
        >
          {isTitleGenerating ? (
            <ProviderIcon provider={titleProvider ?? 'zibbo'} size={12} className="qv-recent-row-titling" />
          ) : (
            <AppIcon name={conversation.kind === 'work' ? 'work' : 'chat'} size={13} />
          )}
          {isUntitled ? (
            <span className="qv-skeleton qv-recent-row-placeholder" />
          ) : (
            // biome-ignore lint/a11y/noStaticElementInteractions: see above
            <span
              ref={titleText}
              className="qv-truncate"
              dir="auto"
              onMouseEnter={(event) => {
                if (overflowOf(event.currentTarget) <= 1) return;
                reveal.stop();
                tooltip.triggerProps.onMouseEnter(event);
              }}
              onMouseLeave={tooltip.triggerProps.onMouseLeave}
              onMouseDown={tooltip.triggerProps.onMouseDown}
            >
              {title}
            </span>
          )}
          {isStreaming && <TypingDots size={3} gap={3} />}
          {isUnread && !isStreaming && (
            <span role="img" aria-label={t('messages.nav.unread')} className="qv-unread-dot" />
          )}
        </button>
        <button
          type="button"
          className="qv-icon-button qv-icon-button--small qv-recent-row-more"
          tabIndex={isTabStop ? 0 : -1}
          aria-label={`${t('chat.action.more')}: ${title}`}
          {...menu.triggerProps}
        >
          <AppIcon name="more" size={15} />
        </button>
      </div>
      {/* Outside of the row, because a pointer in the menu is no longer on the row. */}
      {menu.element}
      {tooltip.element}
    </>
  );
});

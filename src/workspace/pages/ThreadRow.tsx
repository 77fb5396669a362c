/*
 * Renders one row of a thread list: a wide button that selects the conversation, and a separate
 * button for its menu. `useConversationMenu` supplies both the props for the menu button and the
 * menu element, which is rendered next to the button. The row changes nothing itself; selecting
 * goes through the chat store.
 */
import { useChatStore } from '../../chat/chatStore';
import { shownTitle } from '../../chat/context/titles';
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { ConversationKindIndicator } from './ConversationKindIndicator';
import { formatListTime } from './formatListTime';
import { useConversationMenu } from './useConversationMenu';
import './ThreadRow.css';

/** One conversation in a list. On hover, the menu button replaces the time. */
export function ThreadRow({ conversation }: { conversation: Conversation }) {
  const { t } = useLocale();
  const menu = useConversationMenu(conversation, { align: 'end', minWidth: 166 });
  const { id, kind, updatedAt } = conversation;
  // Used for the text, the tooltip and the menu button's accessible name. With the title in that
  // name, a screen reader can tell the menu buttons of different rows apart.
  const title = shownTitle(conversation.title);
  return (
    <li className="qv-thread-row">
      <TooltipButton
        tooltip={title}
        tooltipOptions={{ whenCut: true }}
        onClick={() => useChatStore.getState().selectConversation(id)}
      >
        <ConversationKindIndicator kind={kind} variant="list" />
        <span className="qv-truncate" dir="auto">
          {title}
        </span>
        <time dateTime={updatedAt}>{formatListTime(updatedAt)}</time>
      </TooltipButton>
      <TooltipIconButton
        icon="more"
        label={t('chat.more_actions')}
        aria-label={`${t('chat.more_actions')}: ${title}`}
        {...menu.triggerProps}
      />
      {menu.element}
    </li>
  );
}

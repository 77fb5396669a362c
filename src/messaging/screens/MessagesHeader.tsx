/*
 * Chooses the header's content from the current Messages location and the conversation stored for
 * it. An agent's page gets a way back, a thread gets its avatar and title, and other places get
 * nothing. In a group, both the title and the button at the side flip the same flag in the screen
 * store, which tells whether the group info is open. A direct conversation with an agent has a
 * subtitle and a privacy button instead.
 */
import { useLocale } from '../../i18n/localeStore';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useAppAreaStore } from '../../places/appAreaStore';
import { AgentPrivacyButton, BackToAgents } from '../agents/screens/AgentHeader';
import { isAgentDirect } from '../conversationList';
import { useImStore } from '../imStore';
import { ConversationAvatar } from './ActorAvatar';
import { conversationTitle } from './conversationTexts';
import { useMessagesScreen } from './messagesScreen';
import './MessagesHeader.css';

/** The title of the open thread, in the window's header. */
export function MessagesHeader() {
  const { t } = useLocale();
  const location = useAppAreaStore((state) => state.messagesLocation);
  // Undefined in two cases: no thread is open, or the open thread's conversation isn't in the
  // store. Both end in an empty header.
  const conversation = useImStore((state) =>
    location.kind === 'thread' ? state.conversations[location.conversationId] : undefined,
  );
  const isInfoOpen = useMessagesScreen((state) => state.isGroupInfoOpen);
  // The early returns come after all the hooks, because React needs the same hooks on every
  // render. This one must precede the check for a conversation, since an agent location has none
  // and would otherwise render nothing.
  if (location.kind === 'agent') return <BackToAgents />;
  if (!conversation) return null;
  const isGroup = conversation.kind === 'group';
  const toggleInfo = () => useMessagesScreen.setState({ isGroupInfoOpen: !isInfoOpen });
  const title = (
    <>
      <ConversationAvatar conversation={conversation} size={26} />
      <b className="qv-truncate" dir="auto">
        {conversationTitle(conversation)}
      </b>
    </>
  );
  return (
    <>
      <h1 className="qv-main-header-title">
        {isGroup ? (
          <button type="button" className="qv-chip qv-im-title" data-side-panel-exempt onClick={toggleInfo}>
            {title}
            <span>{t('messages.group.member_count', { count: conversation.group.member_count })}</span>
          </button>
        ) : (
          <div className="qv-im-title qv-chip">
            {title}
            {isAgentDirect(conversation) && <span className="qv-truncate">{t('messages.agent.thread_subtitle')}</span>}
          </div>
        )}
      </h1>
      {isAgentDirect(conversation) && <AgentPrivacyButton conversationId={conversation.id} />}
      {isGroup && (
        <div className="qv-main-header-tools">
          <TooltipIconButton
            label={t('messages.group.info_title')}
            icon="panelRight"
            aria-pressed={isInfoOpen}
            data-side-panel-exempt
            onClick={toggleInfo}
          />
        </div>
      )}
    </>
  );
}

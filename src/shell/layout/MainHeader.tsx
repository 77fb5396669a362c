import { useChatStore } from '../../chat/chatStore';
import { shownTitle } from '../../chat/context/titles';
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useAppAreaStore } from '../../places/appAreaStore';
import { exitToHome, startNewChat } from '../../workspace/newChatActions';
import { ConversationKindIndicator } from '../../workspace/pages/ConversationKindIndicator';
import { useConversationMenu } from '../../workspace/pages/useConversationMenu';
import { canShareLink, useShareLinkStore } from '../../workspace/share/shareLinkStore';
import { HistoryButtons } from '../navigation/HistoryButtons';
import type { NavigationControls } from '../navigation/useNavigationHistory';
import { DESTINATION_HEADERS, hasDestinationPage, SCREENS } from '../screens';
import { IncognitoToggle } from './IncognitoToggle';
import type { SidebarVisibility } from './useSidebarVisibility';
import './MainHeader.css';

interface MainHeaderProps {
  /** Null while another page is in the main column. */
  conversation: Conversation | null;
  sidebar: SidebarVisibility;
  history: NavigationControls;
}

/** The controls at the top of the main column, which are drawn over its page. */
export function MainHeader({ conversation, sidebar, history }: MainHeaderProps) {
  const { t } = useLocale();
  const hasOpenPanel = useChatStore((state) =>
    Boolean(state.rightPanelTab || state.openArtifact || state.sourcesPanelMessageId),
  );
  const messages = useAppAreaStore((state) => (state.area === 'messages' ? SCREENS.messages : undefined));
  const PageHeader = useChatStore(({ chatView }) =>
    hasDestinationPage(chatView) ? DESTINATION_HEADERS[chatView] : undefined,
  );
  return (
    <header className="qv-main-header">
      {!sidebar.isOpen && (
        <div role="toolbar" aria-label={t('sidebar.title.chat')} className="qv-main-header-tools">
          <TooltipIconButton
            label={t('sidebar.expand')}
            icon="panelLeft"
            // The preview of the sidebar opens below.
            tooltipPlacement="right"
            data-sidebar-switch
            onClick={() => sidebar.setOpen(true)}
            onPointerEnter={sidebar.openPreview}
            onPointerLeave={sidebar.closePreviewSoon}
          />
          <HistoryButtons history={history} />
          <TooltipIconButton
            label={t('sidebar.new_chat')}
            icon="compose"
            onClick={() => {
              // The Messages area may be on screen.
              useAppAreaStore.getState().openWorkspace();
              if (conversation) startNewChat();
              else exitToHome();
            }}
          />
        </div>
      )}
      {conversation && <ConversationTitle key={conversation.id} conversation={conversation} />}
      {messages ? (
        <messages.Header onNavigate={() => {}} />
      ) : PageHeader ? (
        <PageHeader />
      ) : (
        <IncognitoToggle conversation={conversation} />
      )}
      {conversation && Object.keys(SCREENS.sidePanels).length > 0 && (
        <div role="toolbar" aria-label={t('web.rail.aria')} className="qv-main-header-tools">
          {canShareLink(conversation) && (
            <TooltipIconButton
              label={t('chat.share.tooltip')}
              icon="share"
              onClick={() => useShareLinkStore.getState().openShareModal(conversation.id)}
            />
          )}
          <TooltipIconButton
            label={t('shortcuts.toggle_info_panel')}
            icon="panelRight"
            aria-pressed={hasOpenPanel}
            onClick={() => useChatStore.getState().toggleRightEdgePanels()}
          />
        </div>
      )}
    </header>
  );
}

function ConversationTitle({ conversation }: { conversation: Conversation }) {
  const { t } = useLocale();
  const menu = useConversationMenu(conversation, { minWidth: 188, hasShare: true });
  return (
    <>
      <ConversationKindIndicator kind={conversation.kind} />
      <h1 className="qv-main-header-title">
        <TooltipButton tooltip={t('chat.more_actions')} className="qv-chip" {...menu.triggerProps}>
          <span className="qv-truncate" dir="auto">
            {shownTitle(conversation.title)}
          </span>
          <AppIcon name="chevronDown" size={13} />
        </TooltipButton>
        {menu.element}
      </h1>
    </>
  );
}

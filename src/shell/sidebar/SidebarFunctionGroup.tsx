import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { exitToHome, openImageCreation } from '../../workspace/newChatActions';
import { openPage } from '../navigation/openPage';
import { hasDestinationPage, NEW_CHAT_PAGES } from '../screens';
import { SIDEBAR_DESTINATIONS } from './sidebarDestinations';

/** The rows that lead to a new chat and to the other pages of the workspace. */
export function SidebarFunctionGroup({ onNavigate }: { onNavigate: () => void }) {
  const { t } = useLocale();
  const chatView = useChatStore((state) => state.chatView);
  // Null while something other than a new chat is on screen.
  const surface = useChatStore((state) =>
    state.chatView === 'conversation' && !state.selectedConversationId && !state.activeProjectId
      ? state.newChatSurface
      : null,
  );
  const go = (open: () => void) => () => {
    open();
    onNavigate();
  };

  return (
    <div>
      <FunctionRow
        icon="compose"
        label={t('chat.fn.new_chat')}
        isActive={surface === 'home'}
        onClick={go(exitToHome)}
      />
      {NEW_CHAT_PAGES.image && (
        <FunctionRow
          icon="image"
          label={t('chat.fn.image')}
          isActive={surface === 'image'}
          onClick={go(openImageCreation)}
        />
      )}
      {SIDEBAR_DESTINATIONS.filter(({ view }) => hasDestinationPage(view)).map(({ view, labelKey, icon }) => (
        <FunctionRow
          key={view}
          icon={icon}
          label={t(labelKey)}
          isActive={chatView === view}
          onClick={go(() => openPage(view))}
        />
      ))}
    </div>
  );
}

interface FunctionRowProps {
  icon: AppIconName;
  label: string;
  isActive: boolean;
  onClick: () => void;
}

function FunctionRow({ icon, label, isActive, onClick }: FunctionRowProps) {
  return (
    <button type="button" className="qv-nav-row" aria-current={isActive ? 'page' : undefined} onClick={onClick}>
      <AppIcon name={icon} size={17} strokeWidth={1.6} />
      <span className="qv-truncate">{label}</span>
    </button>
  );
}

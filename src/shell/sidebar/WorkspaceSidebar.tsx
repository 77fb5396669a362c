import { useRef } from 'react';
import { isWebBuild } from '../../foundation/device/runtime';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useAppAreaStore } from '../../places/appAreaStore';
import { formatShortcutById, isMacPlatform } from '../../shortcuts/shortcutLabels';
import { exitToHome } from '../../workspace/newChatActions';
import { HistoryButtons } from '../navigation/HistoryButtons';
import type { NavigationControls } from '../navigation/useNavigationHistory';
import { SCREENS } from '../screens';
import { DesktopUpdateSidebarEntry } from '../update/DesktopUpdateSidebarEntry';
import { AREA_PANEL_ID, AreaTabs, areaTabId } from './AreaTabs';
import { ConversationList } from './ConversationList';
import { OverlayScrollArea } from './OverlayScrollArea';
import { ProfileButton } from './ProfileButton';
import { SidebarFunctionGroup } from './SidebarFunctionGroup';
import { useSidebarAreas } from './sidebarAreas';
import { useAreaSwitch } from './useAreaSwitch';
import './WorkspaceSidebar.css';

interface WorkspaceSidebarProps {
  onCollapse: () => void;
  /** Called after every action that shows another page. */
  onNavigate: () => void;
  /** These two open other screens. Without them, their buttons aren't shown. */
  onOpenSettings?: () => void;
  onOpenSearch?: () => void;
  history: NavigationControls;
}

export function WorkspaceSidebar({
  onCollapse,
  onNavigate,
  onOpenSettings,
  onOpenSearch,
  history,
}: WorkspaceSidebarProps) {
  const { t } = useLocale();
  const sidebar = useRef<HTMLElement>(null);
  const { areas, active: activeArea } = useSidebarAreas();
  const switchArea = useAreaSwitch(sidebar, areas, activeArea, onNavigate);
  const messages = activeArea.id === 'messages' ? SCREENS.messages : undefined;

  const collapseButton = (
    <TooltipIconButton label={t('sidebar.collapse')} icon="panelLeft" data-sidebar-switch onClick={onCollapse} />
  );

  return (
    <nav ref={sidebar} className="qv-web-sidebar" aria-label={t('sidebar.title.chat')}>
      {isMacPlatform() && !isWebBuild() ? (
        // Beside the buttons of the window.
        <div className="qv-sidebar-chrome">
          {collapseButton}
          <HistoryButtons history={history} />
        </div>
      ) : (
        <div className="qv-sidebar-brand">
          <button
            type="button"
            className="qv-sidebar-wordmark"
            onClick={() => {
              useAppAreaStore.getState().openWorkspace();
              exitToHome();
              onNavigate();
            }}
          >
            Quorvanel
          </button>
          {isWebBuild() && onOpenSearch && (
            <TooltipIconButton label={t('sidebar.search')} icon="search" onClick={onOpenSearch} />
          )}
          {collapseButton}
        </div>
      )}

      <AreaTabs areas={areas} active={activeArea} onSwitch={switchArea} />
      <div className="qv-sidebar-search-row">
        {onOpenSearch && !isWebBuild() && (
          <button type="button" className="qv-search qv-sidebar-search" onClick={onOpenSearch}>
            <AppIcon name="search" size={15} />
            {t('sidebar.search')}
            <kbd className="qv-keys">{formatShortcutById('global-search', isMacPlatform(), ' + ')}</kbd>
          </button>
        )}
        {messages && <messages.CreateButton onNavigate={onNavigate} />}
      </div>

      <div role="tabpanel" id={AREA_PANEL_ID} aria-labelledby={areaTabId(activeArea)} className="qv-sidebar-panel">
        <OverlayScrollArea>
          {messages ? (
            <messages.Panel onNavigate={onNavigate} />
          ) : (
            <>
              <SidebarFunctionGroup onNavigate={onNavigate} />
              <ConversationList onNavigate={onNavigate} />
            </>
          )}
        </OverlayScrollArea>
      </div>

      <footer className="qv-sidebar-footer">
        <DesktopUpdateSidebarEntry />
        {messages ? <messages.Footer onNavigate={onNavigate} /> : <ProfileButton onOpenSettings={onOpenSettings} />}
      </footer>
    </nav>
  );
}

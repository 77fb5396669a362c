import { useRef } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { exitToHome } from '../../workspace/newChatActions';
import { useAppAreaStore } from '../appAreaStore';
import { AppIcon } from '../kit/AppIcon';
import { TooltipIconButton } from '../kit/TooltipIconButton';
import { HistoryButtons } from '../navigation/HistoryButtons';
import type { NavigationControls } from '../navigation/useNavigationHistory';
import { formatShortcutById, isMacPlatform } from '../shortcuts/shortcutLabels';
import { DesktopUpdateSidebarEntry } from '../update/DesktopUpdateSidebarEntry';
import { AREA_PANEL_ID, AreaTabs, areaTabId } from './AreaTabs';
import { ConversationList } from './ConversationList';
import { OverlayScrollArea } from './OverlayScrollArea';
import { ProfileButton } from './ProfileButton';
import { SidebarFunctionGroup } from './SidebarFunctionGroup';
import { SIDEBAR_AREAS, type SidebarArea } from './sidebarAreas';
import { useAreaSwitch } from './useAreaSwitch';
import './WorkspaceSidebar.css';

export interface WorkspaceSidebarProps {
  onCollapse: () => void;
  /** Called after everything that shows another page. */
  onNavigate: () => void;
  /** These two lead to screens of their own; without them their entries are left out. */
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
  const activeArea = SIDEBAR_AREAS[0] as SidebarArea;
  const switchArea = useAreaSwitch(sidebar, SIDEBAR_AREAS, activeArea, onNavigate);

  const collapseButton = (
    <TooltipIconButton label={t('sidebar.collapse')} icon="panelLeft" data-sidebar-switch onClick={onCollapse} />
  );

  return (
    <nav ref={sidebar} className="qv-web-sidebar" aria-label={t('sidebar.title.chat')}>
      {isMacPlatform() ? (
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
          {collapseButton}
        </div>
      )}

      <AreaTabs areas={SIDEBAR_AREAS} active={activeArea} onSwitch={switchArea} />
      {onOpenSearch && (
        <button type="button" className="qv-search qv-sidebar-search" onClick={onOpenSearch}>
          <AppIcon name="search" size={15} />
          {t('sidebar.search')}
          <kbd className="qv-keys">{formatShortcutById('global-search', isMacPlatform(), ' + ')}</kbd>
        </button>
      )}

      <div role="tabpanel" id={AREA_PANEL_ID} aria-labelledby={areaTabId(activeArea)} className="qv-sidebar-panel">
        <OverlayScrollArea>
          <SidebarFunctionGroup onNavigate={onNavigate} />
          <ConversationList onNavigate={onNavigate} />
        </OverlayScrollArea>
      </div>

      <footer className="qv-sidebar-footer">
        <DesktopUpdateSidebarEntry />
        <ProfileButton onOpenSettings={onOpenSettings} />
      </footer>
    </nav>
  );
}

/*
 * Draws the tabbed panel from a single store value, `rightPanelTab`, which says both whether the
 * panel is open and which view it shows. The tabs, the close button and the shell's dismissal all
 * write that value, and null closes the panel. The shell keeps the last content visible while it
 * slides out, so nothing here has to remember the previous tab.
 */
import type { RightPanelTab } from '../../chat/chatState';
import { useChatStore } from '../../chat/chatStore';
import { shownTitle } from '../../chat/context/titles';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { moveFocus } from '../../kit/lists/moveFocus';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { usePrecisePointerDesktop } from '../../render/markdown/messageFontSize';
import { FilesTab } from './FilesTab';
import { InfoTab } from './InfoTab';
import { OutlineTab } from './OutlineTab';
import { RIGHT_PANEL_TABS } from './rightPanelTabs';
import { SidePanelBody } from './SidePanelBody';
import { SidePanelShell } from './SidePanelShell';
import './RightPanel.css';

/**
 * `satisfies` makes a tab without a view a compile error, yet keeps the exact type of each
 * component.
 */
const VIEWS = { info: InfoTab, files: FilesTab, outline: OutlineTab } satisfies Record<RightPanelTab, unknown>;

/** Shows information about the open conversation, its instructions, files and outline. */
export function RightPanel() {
  const { t } = useLocale();
  const openTab = useChatStore((state) => state.rightPanelTab);
  // Undefined when no conversation has the selected id. An open panel then keeps its header and
  // tabs but has an empty body.
  const conversation = useChatStore(({ conversations, selectedConversationId }) =>
    conversations.find(({ id }) => id === selectedConversationId),
  );
  const setTab = useChatStore((state) => state.setRightPanelTab);
  const nominalWidth = usePrecisePointerDesktop() ? 330 : 300;
  // Null exactly when no tab is open, which is what `open` tests below.
  const View = openTab && VIEWS[openTab];
  const label = openTab ? t(`right_panel.tab.${openTab}`) : undefined;

  // Only the active tab is in the tab order, and the key handler moves the focus among the others.
  // Since `onFocus` selects a tab, moving the focus also switches the view. The key on the body
  // mounts a new scroller for each tab, so a view doesn't inherit the scroll position of the one
  // before.
  return (
    <SidePanelShell
      open={View !== null}
      label={label}
      nominalWidth={nominalWidth}
      onOverlayDismiss={() => setTab(null)}
    >
      <header className="qv-side-panel-header qv-inspector-header">
        <div
          role="tablist"
          aria-label={shownTitle(conversation?.title ?? '')}
          className="qv-inspector-tabs"
          onKeyDown={(event) => moveFocus(event, '[role="tab"]')}
        >
          {RIGHT_PANEL_TABS.map(({ tab, icon, label }) => (
            <button
              key={tab}
              type="button"
              role="tab"
              aria-selected={tab === openTab}
              tabIndex={tab === openTab ? 0 : -1}
              className={tab === openTab ? 'qv-chip is-active' : 'qv-chip'}
              onFocus={() => setTab(tab)}
              onClick={() => setTab(tab)}
            >
              <AppIcon name={icon} size={13} />
              {t(label)}
            </button>
          ))}
        </div>
        <TooltipIconButton label={t('artifact.close_panel')} icon="close" onClick={() => setTab(null)} />
      </header>
      <SidePanelBody key={openTab} role="tabpanel" aria-label={label}>
        {View && conversation && <View conversation={conversation} />}
      </SidePanelBody>
    </SidePanelShell>
  );
}

/*
 * Defines the tabs of the right panel in a fixed order, with translation keys as labels, so that
 * the text can follow the user's language.
 */
import type { RightPanelTab } from '../../chat/chatState';
import type { LabelKey } from '../../i18n/translate';
import type { AppIconName } from '../../kit/icons/AppIcon';

export const RIGHT_PANEL_TABS: readonly { tab: RightPanelTab; icon: AppIconName; label: LabelKey }[] = [
  { tab: 'info', icon: 'info', label: 'right_panel.tab.info' },
  { tab: 'files', icon: 'folder', label: 'right_panel.tab.files' },
  { tab: 'outline', icon: 'list', label: 'right_panel.tab.outline' },
];

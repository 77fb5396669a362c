/*
 * Renders a sidebar button that mirrors the state of the desktop update and opens the update
 * dialog on a click. The component reads the snapshot from the store, and `announce` turns its
 * phase into an icon and a label, or into null, which hides the button.
 */
import type { UpdateState } from '../../../common/bridge/bridgeTypes';
import { openDesktopUpdateDialog, useDesktopUpdateStore } from '../../foundation/desktopUpdateStore';
import { useLocale } from '../../i18n/localeStore';
import { t } from '../../i18n/translate';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import './DesktopUpdateSidebarEntry.css';

/** Shown while an update is available, is downloading or is ready to install. */
export function DesktopUpdateSidebarEntry() {
  useLocale();
  const snapshot = useDesktopUpdateStore((state) => state.snapshot);
  // False for an unsupported snapshot and null in a phase without an announcement. Both end in the
  // early return below.
  const announcement = snapshot.supported && announce(snapshot);
  if (!announcement) return null;

  const { phase, percent = 0, availableVersion } = snapshot;
  return (
    <button type="button" className="qv-nav-row qv-update-entry" onClick={openDesktopUpdateDialog}>
      {phase === 'downloading' && <span className="qv-update-entry-progress" style={{ width: `${percent}%` }} />}
      <AppIcon name={announcement.icon} size={15} />
      <span className="qv-truncate">{announcement.label}</span>
      {availableVersion && <span className="qv-keys">v{availableVersion}</span>}
    </button>
  );
}

function announce({ phase, percent = 0 }: UpdateState): { icon: AppIconName; label: string } | null {
  switch (phase) {
    case 'available':
      return { icon: 'refresh', label: t('desktop.update.available_short') };
    case 'downloading':
      // The label rounds, so 41.6 is shown as 42, while the width of the bar keeps the fraction. A
      // missing percentage counts as 0.
      return {
        icon: 'download',
        label: t('desktop.update.downloading_percent', { percent: Math.round(percent) }),
      };
    case 'downloaded':
      return { icon: 'restart', label: t('desktop.update.restart_ready') };
    default:
      return null;
  }
}

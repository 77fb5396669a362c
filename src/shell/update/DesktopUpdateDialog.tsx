/*
 * Mirrors the updater's snapshot from the store in a dialog and offers the action that fits its
 * phase. Data flows one way: the buttons call functions of the store module, and the view changes
 * when a new snapshot arrives. The outer component stays mounted to keep the connection to the
 * host, while the inner one exists only as long as the dialog is open. The parts below it get the
 * snapshot as a prop, so they all show the same moment of the update.
 */
import { useEffect } from 'react';
import type { UpdateState } from '../../../common/bridge/bridgeTypes';
import {
  checkForDesktopUpdate,
  closeDesktopUpdateDialog,
  downloadDesktopUpdate,
  initDesktopUpdateBridge,
  restartToInstallDesktopUpdate,
  useDesktopUpdateStore,
} from '../../foundation/desktopUpdateStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { describeUpdate, formatUpdateBytes } from './describeUpdate';
import './DesktopUpdateDialog.css';

/**
 * Names both the dialog and its progress bar, so the heading must keep this id.
 */
const TITLE_ID = 'desktop-update-dialog-title';

/** Shows the state of the host's updater. Closing the dialog doesn't stop the updater. */
export function DesktopUpdateDialog() {
  // Selects only this flag, so progress events don't render anything while the dialog is closed.
  const isOpen = useDesktopUpdateStore((state) => state.dialogOpen);
  // Runs here and not in the open dialog, because the host can ask to open it while it is closed.
  // What the function returns serves as the effect's cleanup.
  useEffect(initDesktopUpdateBridge, []);
  return isOpen ? <OpenUpdateDialog /> : null;
}

function OpenUpdateDialog() {
  const { t } = useLocale();
  const snapshot = useDesktopUpdateStore((state) => state.snapshot);
  const { phase } = snapshot;
  const isWorking = phase === 'checking' || phase === 'downloading';
  // Phases without an icon of their own, such as "available" and "error", share the refresh icon.
  const icon: AppIconName = isWorking ? 'loading' : phase === 'downloaded' ? 'success' : 'refresh';

  return (
    <Dialog
      labelledBy={TITLE_ID}
      width={460}
      className="qv-update-dialog"
      backdropClassName="qv-update-dialog-backdrop"
      onClose={closeDesktopUpdateDialog}
    >
      <div className="qv-update-dialog-header">
        <span className="qv-update-dialog-mark">
          <AppIcon name={icon} size={18} className={isWorking ? 'qv-spin' : undefined} />
        </span>
        <div>
          <h2 id={TITLE_ID} className="qv-dialog-title">
            {t('desktop.update.title')}
          </h2>
          <p className="qv-update-dialog-status">{describeUpdate(snapshot)}</p>
        </div>
        <button
          type="button"
          className="qv-icon-button"
          aria-label={t('common.close')}
          data-initial-focus
          onClick={closeDesktopUpdateDialog}
        >
          <AppIcon name="close" size={16} />
        </button>
      </div>
      {snapshot.availableVersion && <Release snapshot={snapshot} />}
      {phase === 'downloading' && <Download snapshot={snapshot} />}
      <footer className="qv-dialog-actions">
        <Button onClick={closeDesktopUpdateDialog}>
          {t(phase === 'downloaded' ? 'desktop.update.later' : 'common.close')}
        </Button>
        <NextStep snapshot={snapshot} />
      </footer>
    </Dialog>
  );
}

/**
 * Rendered only with an available version. An empty release name or empty notes count as missing:
 * version 0.3.0 without a name is titled "Quorvanel 0.3.0".
 */
function Release({ snapshot }: { snapshot: UpdateState }) {
  const { t } = useLocale();
  const { currentVersion, availableVersion, releaseName, releaseNotes } = snapshot;
  return (
    <section className="qv-update-dialog-release selectable">
      <div className="qv-update-dialog-line">
        <strong>{releaseName || `Quorvanel ${availableVersion}`}</strong>
        <span>
          v{currentVersion} → v{availableVersion}
        </span>
      </div>
      <h3 className="qv-group-title">{t('desktop.update.release_notes')}</h3>
      <p className="qv-update-dialog-notes">{releaseNotes || t('desktop.update.release_notes_empty')}</p>
    </section>
  );
}

function Download({ snapshot }: { snapshot: UpdateState }) {
  const { t } = useLocale();
  // Without a percentage, the bar starts at 0 instead of getting an invalid width. Text and
  // `aria-valuenow` are rounded but the bar isn't: 99.6 reads as 100 while the bar is 99.6% wide.
  const { percent = 0, transferredBytes, totalBytes } = snapshot;
  // An unknown size is formatted as an empty string. The pair is shown only if both have text, so
  // there is never a lone " / ".
  const sizes = [formatUpdateBytes(transferredBytes), formatUpdateBytes(totalBytes)];
  return (
    <section aria-live="polite">
      <div className="qv-update-dialog-line">
        {t('desktop.update.downloading_percent', { percent: Math.round(percent) })}
        {sizes.every(Boolean) && <span>{sizes.join(' / ')}</span>}
      </div>
      <div
        role="progressbar"
        aria-labelledby={TITLE_ID}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={Math.round(percent)}
        className="qv-update-dialog-track"
      >
        <div style={{ width: `${percent}%` }} />
      </div>
    </section>
  );
}

/** The button for the next step, if there is one. */
function NextStep({ snapshot: { phase, supported, availableVersion } }: { snapshot: UpdateState }) {
  const { t } = useLocale();
  switch (phase) {
    case 'available':
      return (
        <Button variant="primary" icon="download" onClick={downloadDesktopUpdate}>
          {t('desktop.update.download')}
        </Button>
      );
    case 'downloaded':
      return (
        <Button variant="primary" icon="restart" onClick={restartToInstallDesktopUpdate}>
          {t('desktop.update.restart')}
        </Button>
      );
    // With a known version, the retry goes straight to the download. Without one, the failure left
    // nothing to download, so it checks again.
    case 'error':
      return (
        <Button
          variant="primary"
          icon="refresh"
          onClick={availableVersion ? downloadDesktopUpdate : checkForDesktopUpdate}
        >
          {t('desktop.update.retry')}
        </Button>
      );
    case 'idle':
    case 'up-to-date':
      // A build that can't update gets no button, since a check would lead nowhere.
      if (!supported) return null;
      return (
        <Button variant="primary" icon="refresh" onClick={checkForDesktopUpdate}>
          {t('desktop.update.check')}
        </Button>
      );
    // Has no click handler: the button only shows that the check is running.
    case 'checking':
      return (
        <Button variant="primary" busy>
          {t('desktop.update.checking')}
        </Button>
      );
    // Reached while downloading, when there is nothing to do but wait or close the dialog.
    default:
      return null;
  }
}

import type { UpdateOperationResult, UpdateState } from '../../common/bridge/payloads';
import { APP_VERSION } from '../../common/buildSettings';
import type { AppUpdater, PlatformApp } from '../platform/platform';
import type { HostWindows } from '../windows/hostWindows';
import { classifyUpdateError } from './classifyUpdateError';
import { readRelease } from './readRelease';

const FIRST_CHECK_DELAY_MS = 12_000;
const CHECK_INTERVAL_MS = 6 * 60 * 60 * 1000;

const UNKNOWN_FAILURE: UpdateOperationResult = { success: false, errorCode: 'unknown' };

/** Checks for new releases, downloads one when the user wants it, and keeps the main window informed. */
export class DesktopUpdateController {
  readonly #updater: AppUpdater | null;
  readonly #app: Pick<PlatformApp, 'on' | 'quit' | 'relaunchOnExit'>;
  readonly #windows: Pick<HostWindows, 'get' | 'show' | 'send'>;
  #state: UpdateState = { supported: false, phase: 'unsupported', currentVersion: APP_VERSION };

  constructor(host: {
    /** Null for a build that can't update itself. */
    updater: AppUpdater | null;
    app: Pick<PlatformApp, 'on' | 'quit' | 'relaunchOnExit'>;
    windows: Pick<HostWindows, 'get' | 'show' | 'send'>;
  }) {
    this.#updater = host.updater;
    this.#app = host.app;
    this.#windows = host.windows;
  }

  /** Call this once. From then on, the app checks for releases automatically. */
  initialize(): void {
    if (!this.#updater) return;
    this.#publish({ supported: true, phase: 'idle', currentVersion: APP_VERSION });
    setTimeout(() => this.checkForUpdates(), FIRST_CHECK_DELAY_MS).unref();
    setInterval(() => this.checkForUpdates(), CHECK_INTERVAL_MS).unref();
    // Also installs the release if the user just quits the app.
    this.#app.on('will-quit', () => {
      if (this.#state.phase === 'downloaded') this.#install();
    });
  }

  getState(): UpdateState {
    return { ...this.#state };
  }

  /** Opens the updates in the main window, where the user sees the result, then checks. */
  openAndCheck(): void {
    if (this.#windows.get('main')) {
      this.#windows.show('main');
      this.#windows.send('main', 'desktop-update:open');
    }
    this.checkForUpdates();
  }

  /** Does nothing if a release has already been found. */
  async checkForUpdates(): Promise<UpdateOperationResult> {
    if (!this.#updater) return UNKNOWN_FAILURE;
    if (['available', 'downloading', 'downloaded'].includes(this.#state.phase)) return { success: true };
    this.#publish({ ...this.#state, phase: 'checking', errorCode: undefined });
    try {
      const release = await this.#updater.check();
      this.#publish({
        supported: true,
        phase: release ? 'available' : 'up-to-date',
        currentVersion: APP_VERSION,
        ...(release && readRelease(release)),
      });
      return { success: true };
    } catch (error) {
      return this.#fail(error, false);
    }
  }

  async downloadUpdate(): Promise<UpdateOperationResult> {
    if (!this.#updater || !this.#state.availableVersion) return UNKNOWN_FAILURE;
    if (['downloading', 'downloaded'].includes(this.#state.phase)) return { success: true };
    const startedAt = Date.now();
    this.#publish({ ...this.#state, phase: 'downloading', percent: 0, transferredBytes: 0, errorCode: undefined });
    try {
      await this.#updater.download((transferredBytes, totalBytes) => {
        const seconds = Math.max(Date.now() - startedAt, 1) / 1000;
        this.#publish({
          ...this.#state,
          percent: totalBytes > 0 ? Math.min((transferredBytes / totalBytes) * 100, 100) : 0,
          transferredBytes,
          totalBytes,
          bytesPerSecond: transferredBytes / seconds,
        });
      });
      this.#publish({ ...this.#state, phase: 'downloaded', percent: 100 });
      return { success: true };
    } catch (error) {
      return this.#fail(error, true);
    }
  }

  restartAndInstall(): UpdateOperationResult {
    if (this.#state.phase !== 'downloaded') return UNKNOWN_FAILURE;
    this.#app.relaunchOnExit();
    this.#app.quit();
    return { success: true };
  }

  /** Never throws, so that the app can always quit. */
  #install(): void {
    try {
      this.#updater?.install();
    } catch (error) {
      console.error('[desktop-update] The downloaded release could not be installed:', error);
    }
  }

  /** Keeps what is known of the release, so that the download can be tried again. */
  #fail(error: unknown, isDownload: boolean): UpdateOperationResult {
    console.error('[desktop-update] Update operation failed:', error);
    const errorCode = classifyUpdateError(error, isDownload);
    this.#publish({ ...this.#state, phase: 'error', errorCode });
    return { success: false, errorCode };
  }

  #publish(state: UpdateState): void {
    this.#state = state;
    this.#windows.send('main', 'desktop-update:state-changed', state);
  }
}

import type { ChildProcess } from 'node:child_process';
import type { PlatformApp } from './platform';

/**
 * How `scripts/start.mjs` starts and ends the host, which runs in the same process. Global, because the host is a
 * separate bundle. An installed app has no launcher.
 */
export interface Launcher {
  /** The lock on the user-data folder, taken before the browser was launched. */
  lock?: { release(): void };
  /** Launched before the host was loaded. */
  browser?: { folder: string; process: ChildProcess };
  /** Called by the host to exit. Starts the host again for `RELAUNCH_EXIT_CODE`. */
  exit(code: number): void;
}

declare global {
  var quorvanelLauncher: Launcher | undefined;
}

export function takeLaunchedLock(): Launcher['lock'] {
  const { lock } = globalThis.quorvanelLauncher ?? {};
  delete globalThis.quorvanelLauncher?.lock;
  return lock;
}

/**
 * Returns the browser that was launched with this folder before the host was loaded, or null if there is none. Also
 * returns null if it has already exited: its error output is lost, but another browser will repeat it.
 */
export function takeLaunchedBrowser(folder: string): ChildProcess | null {
  const { browser } = globalThis.quorvanelLauncher ?? {};
  if (browser?.folder !== folder) return null;
  delete globalThis.quorvanelLauncher?.browser;
  return browser.process.exitCode === null && browser.process.signalCode === null ? browser.process : null;
}

/** The exit code that makes the parent process start the app again. */
export const RELAUNCH_EXIT_CODE = 75;

/** Returns whether the parent process restarts the app. Otherwise the app has to do this itself. */
export function isRelaunchManaged(): boolean {
  return process.env.QUORVANEL_MANAGED_RELAUNCH === '1';
}

/** Exits, and starts the app again. */
export function relaunch(app: Pick<PlatformApp, 'exit' | 'relaunchOnExit'>): void {
  if (!isRelaunchManaged()) app.relaunchOnExit();
  app.exit(isRelaunchManaged() ? RELAUNCH_EXIT_CODE : 0);
}

export function exitProcess(code: number): void {
  if (globalThis.quorvanelLauncher) globalThis.quorvanelLauncher.exit(code);
  else process.exit(code);
}

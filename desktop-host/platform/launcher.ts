import type { ChildProcess } from 'node:child_process';

/**
 * What `scripts/start.mjs`, in whose process the host then runs, has done for it and will do. An installed app has no
 * launcher. It lies in the global scope, since the host is a bundle of its own.
 */
export interface Launcher {
  /** Already on its way. */
  browser?: { folder: string; process: ChildProcess };
  /** Ends the process when the host is done. */
  exit(code: number): void;
}

declare global {
  var quorvanelLauncher: Launcher | undefined;
}

/**
 * The browser that was launched on this folder before the host was loaded, unless it has ended already: nobody heard its last
 * words then, and another one will repeat them.
 */
export function takeLaunchedBrowser(folder: string): ChildProcess | null {
  const { browser } = globalThis.quorvanelLauncher ?? {};
  if (browser?.folder !== folder) return null;
  delete globalThis.quorvanelLauncher?.browser;
  return browser.process.exitCode === null && browser.process.signalCode === null ? browser.process : null;
}

/** Whoever started the app starts it again when it ends with this code. */
export const RELAUNCH_EXIT_CODE = 75;

/** Otherwise the app has to start itself again. */
export function isRelaunchManaged(): boolean {
  return process.env.QUORVANEL_MANAGED_RELAUNCH === '1';
}

export function exitProcess(code: number): void {
  if (globalThis.quorvanelLauncher) globalThis.quorvanelLauncher.exit(code);
  else process.exit(code);
}

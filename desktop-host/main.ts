/// <reference types="vite/types/importMeta.d.ts" />
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { APP_ENTRY_URL, answerAppRequest, installAppSchemeHandler } from './appScheme';
import { DatabaseService } from './database/databaseService';
import { registerDesktopSessionIpc } from './desktopSessionIpc';
import { ensureInstallationIdentity } from './deviceIpc';
import { createMainWindow } from './mainWindow';
import { createMainWindowChannels } from './mainWindowChannels';
import { createMainWindowLeaseGuard } from './mainWindowLease';
import type { AppWindow } from './platform/platform';
import { startPlatform } from './platform/startPlatform';
import { createLocalProfile } from './profile/localProfile';
import { registerLocalProfileIpc } from './profile/localProfileIpc';
import { createSenderChecks } from './senderChecks';
import { createSessionStorage } from './session/sessionStorage';
import { registerSessionStorageIpc } from './session/sessionStorageIpc';
import { resolveDevServerUrl, resolveTrustedEntry } from './trustedEntry';

// This file is the order in which the app starts and ends. What each step does is in the step's own file.

const { values: options } = parseArgs({
  options: {
    'user-data': { type: 'string' },
    headless: { type: 'boolean' },
    'debug-port': { type: 'string' },
  },
});

const pagesFolder = join(import.meta.dirname, '../pages');
const devServerUrl = resolveDevServerUrl(import.meta.env.PACKAGED === 'true', process.env.QUORVANEL_DEV_SERVER_URL);
const trustedEntry = resolveTrustedEntry(devServerUrl, APP_ENTRY_URL);

const platform = startPlatform({
  appName: devServerUrl ? 'Quorvanel Dev' : 'Quorvanel',
  userDataFolder: options['user-data'],
  headless: options.headless,
  debugPort: options['debug-port'] === undefined ? undefined : Number(options['debug-port']),
});
const { app } = platform;

let hasStarted = false;
let mainWindow: AppWindow | undefined;
const mainLease = createMainWindowLeaseGuard(() =>
  mainWindow && !mainWindow.isDestroyed && !mainWindow.page.isDestroyed ? mainWindow.page.id : undefined,
);
const senderChecks = createSenderChecks({ trustedEntry, mainLease, getMainWindow: () => mainWindow });
const answerMainWindow = createMainWindowChannels(platform.ipc, senderChecks);

const databaseService = new DatabaseService(join(import.meta.dirname, 'database'));
const sessionStorage = createSessionStorage(app.userDataFolder, platform.stringEncryption);
const localProfile = createLocalProfile({ platform, answerMainWindow, mainLease, sessionStorage, databaseService });
registerSessionStorageIpc({ answerMainWindow, sessionStorage, localProfile });
registerLocalProfileIpc({ answerMainWindow, mainLease, localProfile });
registerDesktopSessionIpc({ ipc: platform.ipc, mainLease, getMainWindow: () => mainWindow });

if (app.hasInstanceLock) {
  app.on('second-start', () => {
    if (mainWindow) showMainWindow(mainWindow);
    else if (hasStarted) openMainWindow();
  });
  app.on('all-windows-closed', () => app.quit());
  app.on('will-quit', () => databaseService.close());
  app.whenReady().then(onAppReady).catch(failToStart);
  // The first answer takes longest, as Node.js loads its web classes for it. Now nobody waits for it yet.
  answerAppRequest(new Request(APP_ENTRY_URL), pagesFolder).then((response) => response.arrayBuffer());
} else {
  app.exit(0);
}

function onAppReady(): void {
  const session = platform.session();
  if (!devServerUrl) {
    for (const partition of [undefined, 'quorvanel-aux', 'quorvanel-desktop-zibbo']) {
      installAppSchemeHandler(pagesFolder, platform.session(partition));
    }
    // Older builds loaded their pages from files. The window need not wait: its pages have another origin.
    session.clearStorage('file://').catch((error: unknown) => {
      console.warn('[main] Failed to clear legacy file-origin storage:', error);
    });
  }
  session
    .setPermissions(devServerUrl ?? APP_ENTRY_URL, ['microphone', 'notifications', 'clipboard'])
    .catch((error: unknown) => {
      console.warn('[main] Could not grant the permissions of the main window:', error);
    });
  ensureInstallationIdentity(answerMainWindow, app.userDataFolder);
  localProfile.start();
  openMainWindow();
  hasStarted = true;
  if (app.debugAddress) console.log(`The app can be driven and looked at under ${app.debugAddress}`);
}

function openMainWindow(): void {
  const window = createMainWindow({
    platform,
    entryUrl: devServerUrl ?? APP_ENTRY_URL,
    trustedEntry,
    mainLease,
    bridge: readFileSync(join(import.meta.dirname, 'bridges/mainWindow.js'), 'utf8'),
    icon: join(pagesFolder, 'icon-512.png'),
  });
  mainWindow = window;
  window.on('closed', () => {
    mainWindow = undefined;
  });
}

function showMainWindow(window: AppWindow): void {
  if (window.isMinimized) window.restore();
  window.focus();
}

function failToStart(error: unknown): void {
  console.error('[main] Could not start:', error);
  app.exit(1);
}

import { onTestFinished, vi } from 'vitest';
// biome-ignore lint/style/noRestrictedImports: tests installations with a real cloud.
import { type Cloud, startCloud } from '../../local-cloud/startCloud';
import { installFakeLocalStorage } from '../foundation/account/accountPeers.testing';
import { startHost, startPage } from '../mirror/startPage.testing';
// Imported here, because compiling all this code would slow down the first test.
import './cloudSyncServices';

export const EMAIL = 'ann@example.com';

const realFetch = globalThis.fetch;

export async function startTestCloud(): Promise<Cloud> {
  const cloud = await startCloud();
  vi.stubEnv('API_BASE_URL', cloud.url);
  vi.stubEnv('AUTH_BACKEND_URL', cloud.url);
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await cloud.close();
  });
  return cloud;
}

/**
 * An installation of the app with its own database, signed in to the same account as all others. Tests use one at a
 * time: opening one closes the other.
 */
export async function install(cloud: Cloud) {
  const session = await signIn(cloud);
  const host = startHost({}, session);
  // Pages of earlier tests may still be renewing their session. The fake cloud of `startHost` would give them one
  // without an account, which they would store in this installation.
  vi.stubGlobal('fetch', realFetch);
  installFakeLocalStorage();
  const storage = globalThis.localStorage;
  return {
    ...host,

    /** Starts the app with the stored data, and waits until it has synced if `isSyncing` is set. */
    async open({ isSyncing = true } = {}) {
      await closeOpenPage();
      vi.stubGlobal('document', undefined);
      vi.stubGlobal('window', host.page);
      vi.stubGlobal('localStorage', storage);
      vi.stubGlobal('fetch', realFetch);
      const page = await startPage();
      const { cloudSyncService, settingsSyncService } = await import('./cloudSyncServices');
      const { forceSync } = await import('./cloudSync');
      const { repairTranscript } = await import('./repairTranscript');
      const { useAppSettingsStore } = await import('../foundation/appSettings/appSettingsStore');
      const { useSyncStatusStore } = await import('./syncStatusStore');
      closeOpenPage = async () => {
        await host.settle();
        cloudSyncService.stop?.();
        settingsSyncService.stop?.();
        closeOpenPage = async () => {};
      };
      vi.stubGlobal('document', new EventTarget());
      if (isSyncing) {
        settingsSyncService.start(() => true);
        await cloudSyncService.start(() => true);
      }
      return {
        ...page,
        settings: useAppSettingsStore,
        status: () => useSyncStatusStore.getState().status,
        /** Waits for all writes, then syncs in both directions. */
        async sync() {
          await host.settle();
          await forceSync();
          await host.settle();
        },
        titles: () => page.chat.getState().conversations.map(({ title }) => title),
        async texts(conversationId: string) {
          page.chat.getState().selectConversation(conversationId);
          await page.loadMessagesForConversation(conversationId);
          // Runs in the background. This joins it, or does nothing if the messages need no repair.
          await repairTranscript(conversationId, false);
          await host.settle();
          return page.chat.getState().messagesMap[conversationId]?.map(({ content }) => content);
        },
      };
    },
  };
}

/** The web build, signed in to the same account. It has no host and no database, so it starts without data. */
export async function openInBrowser(cloud: Cloud) {
  await closeOpenPage();
  vi.stubGlobal('document', undefined);
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('fetch', realFetch);
  installFakeLocalStorage();
  vi.resetModules();
  const { authService } = await import('../foundation/account/authService');
  const { useUserStore } = await import('../foundation/account/userStore');
  const { useChatStore } = await import('../chat/chatStore');
  const { cloudSyncService } = await import('./cloudSyncServices');
  const { forceSync } = await import('./cloudSync');
  const history = await import('./webHistory');
  const session = await signIn(cloud);
  await useUserStore.getState().login(await authService.adoptSession(session.access_token));
  vi.stubGlobal('document', new EventTarget());
  closeOpenPage = async () => {
    cloudSyncService.stop?.();
    closeOpenPage = async () => {};
  };
  await cloudSyncService.start(() => true);
  return { chat: useChatStore, forceSync, history, stop: () => cloudSyncService.stop?.() };
}

let closeOpenPage = async () => {};

async function signIn(cloud: Cloud) {
  const body = JSON.stringify({ email: EMAIL, password: 'secret words' });
  const request = { method: 'POST', body };
  const signUp = await realFetch(`${cloud.url}/auth/v1/signup`, request);
  const reply = signUp.ok ? signUp : await realFetch(`${cloud.url}/auth/v1/token?grant_type=password`, request);
  return reply.json();
}

import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { API_BASE_URL } from '../../common/buildSettings';
import type { Cloud } from '../../local-cloud/startCloud';
import { createTestChannels } from '../createTestChannels.testing';
import { DatabaseService } from '../database/databaseService';
import { RESOURCES, reversingEncryption } from '../database/openTestProfile.testing';
import type { PlatformApp, StringEncryption } from '../platform/platform';
import { createSessionStorage } from '../session/sessionStorage';
import { registerSessionStorageIpc } from '../session/sessionStorageIpc';
import { createLocalProfile } from './localProfile';
import { registerLocalProfileIpc } from './localProfileIpc';

/** The key under which the pages store the session of the local cloud. */
export const SESSION_KEY = 'sb-127-auth-token';

/**
 * Starts the host of one process without its windows. A second host on the same folder simulates the app after a
 * relaunch.
 */
export function startTestHost(userDataFolder: string, encryption: StringEncryption = reversingEncryption) {
  const exit = vi.fn();
  const relaunchOnExit = vi.fn();
  const app = { userDataFolder, exit, relaunchOnExit } as Partial<PlatformApp> as PlatformApp;
  const channels = createTestChannels();
  const sessionStorage = createSessionStorage(userDataFolder, encryption);
  const databaseService = new DatabaseService(RESOURCES);
  onTestFinished(() => databaseService.close());
  const localProfile = createLocalProfile({
    ...channels,
    platform: { app, stringEncryption: encryption },
    sessionStorage,
    databaseService,
  });
  registerSessionStorageIpc({ ...channels, sessionStorage, localProfile });
  registerLocalProfileIpc({ ...channels, localProfile });
  localProfile.start();
  return { ...channels, exit, relaunchOnExit, sessionFile: join(userDataFolder, 'supabase-auth.enc') };
}

/** Redirects the requests of host and pages from the URL in the build to the cloud of the test. */
export function routeToCloud(cloud: Cloud): void {
  const originalFetch = fetch;
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) =>
    originalFetch(url.replace(API_BASE_URL, cloud.url), init),
  );
  vi.stubEnv('QUORVANEL_CLOUD_PORT', new URL(cloud.url).port);
}

/** Resolves to the account's id, and its session as the pages store it. */
export async function signUp(cloud: Cloud, email: string): Promise<{ id: string; session: string }> {
  const reply = await fetch(`${cloud.url}/auth/v1/signup`, {
    method: 'POST',
    body: JSON.stringify({ email, password: 'secret' }),
  });
  return { session: await reply.text(), id: cloud.account(email).id };
}

import { vi } from 'vitest';
import { useUserStore } from '../../src/foundation/account/userStore';
import { accessTokenSubject, apiClient } from '../../src/foundation/api/apiClient';
import type { TestCloud } from './signedDevice.testing';

/** Signs in to a test's cloud, so that the pages' stores can use Messages there. Resolves to the account's id. */
export async function signInToMessages({ cloud, signIn }: TestCloud): Promise<string> {
  const { token } = await signIn();
  const id = accessTokenSubject(token) ?? '';
  apiClient.setBaseUrl(cloud.url);
  apiClient.setAccessToken(token);
  vi.stubGlobal('window', {});
  vi.stubGlobal('navigator', { userAgent: '', platform: '', onLine: true });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const messages = {
    enabled: true,
    mediaEnabled: false,
    groupsEnabled: true,
    agentsEnabled: true,
    agentExecutionEnabled: true,
    agentGroupsEnabled: false,
  };
  useUserStore.setState({ isAuthenticated: true, currentUser: { id } as never, accountFeatures: { messages } });
  return id;
}

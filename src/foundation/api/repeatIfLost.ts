import { type ApiEnvelope, apiClient } from './apiClient';

/**
 * Sends a request, and again if there is no response, because it may have arrived. Only for requests that are
 * idempotent: they set a value, or they have an idempotency key, for which the cloud returns the first result again.
 */
export async function repeatIfLost<Data>(send: () => Promise<ApiEnvelope<Data>>): Promise<ApiEnvelope<Data>> {
  const account = apiClient.captureAccountIdentity();
  const reply = await send();
  const isLost = !reply.success && reply.error.code === 'NETWORK_ERROR';
  return isLost && (!account || apiClient.isAccountIdentityCurrent(account)) ? send() : reply;
}

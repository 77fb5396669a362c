import { type ApiEnvelope, apiClient } from './apiClient';
import { fetchInTime } from './fetchInTime';

/**
 * Sends a multipart form and answers the server's envelope. A network failure, a reply that is not JSON and another
 * account that signed in meanwhile throw, and a refused token is not refreshed.
 */
export async function postForm<Data>(path: string, form: FormData, signal?: AbortSignal): Promise<ApiEnvelope<Data>> {
  const account = apiClient.captureAccountIdentity();
  const reply = await fetchInTime(apiClient.getBaseUrl() + path, {
    method: 'POST',
    // The browser adds the content type, which names the form's boundary.
    headers: apiClient.authHeader(),
    body: form,
    signal,
  });
  const envelope = await reply.json();
  if (account) apiClient.assertAccountIdentity(account);
  return envelope;
}

export function uploadFailure(error: unknown): ApiEnvelope<never> {
  const message = error instanceof Error ? error.message : '';
  return { success: false, error: { code: 'UPLOAD_FAILED', message: message || 'Upload failed' } };
}

import { type ApiEnvelope, apiClient } from './apiClient';
import { fetchInTime } from './fetchInTime';

/**
 * Sends a multipart form and resolves to the server's envelope. Rejects if the network fails, the response isn't JSON,
 * or the account has changed in the meantime. Doesn't refresh a refused token.
 */
export async function postForm<Data>(
  path: string,
  form: FormData,
  { headers, signal }: { headers?: Record<string, string>; signal?: AbortSignal } = {},
): Promise<ApiEnvelope<Data>> {
  const account = apiClient.captureAccountIdentity();
  const reply = await fetchInTime(apiClient.getBaseUrl() + path, {
    method: 'POST',
    // The browser sets the content type itself, because it contains the form's boundary.
    headers: { ...headers, ...apiClient.authHeader() },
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

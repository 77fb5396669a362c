import { type ApiEnvelope, apiClient } from './apiClient';
import { onlyOnce } from './createOnce';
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

/** Like `postForm`. If there is no response, sends the file again: if it had arrived, the cloud returns the same one. */
export async function postFile<Data>(path: string, form: FormData, signal?: AbortSignal): Promise<ApiEnvelope<Data>> {
  const account = apiClient.captureAccountIdentity();
  const { headers } = onlyOnce();
  const send = () => postForm<Data>(path, form, { headers, signal });
  return send().catch((error) => {
    if (signal?.aborted || (account && !apiClient.isAccountIdentityCurrent(account))) throw error;
    return send();
  });
}

export function uploadFailure(error: unknown): ApiEnvelope<never> {
  const message = error instanceof Error ? error.message : '';
  return { success: false, error: { code: 'UPLOAD_FAILED', message: message || 'Upload failed' } };
}

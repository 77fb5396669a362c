import { parseJsonObject } from '../../../../common/jsonObject';
import { encodeJson } from '../../../foundation/api/encodeJson';
import { fetchReply } from '../../../foundation/api/fetchInTime';
import type { ImageGenerationRequest } from '../../../foundation/records/llmProvider';
import { describeError, describeHttpError, isAbort } from '../providerRequest';

/** A request that contains the provider's own model id. */
export interface ResolvedImageRequest extends ImageGenerationRequest {
  model: string;
  apiKey: string;
}

interface ImagePost {
  url: string;
  /** Includes the key, in the header that the provider expects. */
  headers: Record<string, string>;
  body: unknown;
  apiKey: string;
  /** The beginning of the message for an HTTP error. */
  label: string;
  signal?: AbortSignal;
}

export const NO_IMAGE_MESSAGE = 'The image service returned no image. The prompt may have been filtered.';

/**
 * Sends a request, and resolves to the fields of the response. Rejects with a message for the user, or with the
 * original error after an abort.
 */
export async function postImageRequest(post: ImagePost): Promise<Record<string, unknown>> {
  const { url, headers, body, apiKey, label, signal } = post;
  let reply: Response;
  let text: string;
  try {
    reply = await fetchReply(url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...headers },
      body: await encodeJson(body),
      signal,
    });
    text = await reply.text();
  } catch (error) {
    if (isAbort(error, signal)) throw error;
    throw new Error(`Network error while generating image: ${describeError(error, apiKey)}`);
  }
  if (!reply.ok) throw new Error(describeHttpError(reply.status, text, label, apiKey));
  return parseJsonObject(text) ?? {};
}

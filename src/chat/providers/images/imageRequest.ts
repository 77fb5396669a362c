import { parseJsonObject } from '../../../../common/jsonObject';
import { encodeJson } from '../../../foundation/api/encodeJson';
import type { ImageGenerationRequest } from '../../../foundation/records/llmProvider';
import { describeError, describeHttpError, isAbort } from '../providerRequest';

/** A request whose model is already the provider's own id. */
export interface ResolvedImageRequest extends ImageGenerationRequest {
  model: string;
  apiKey: string;
}

interface ImagePost {
  url: string;
  /** With the key, under the name that the provider wants. */
  headers: Record<string, string>;
  body: unknown;
  apiKey: string;
  /** Begins the message about an HTTP error. */
  label: string;
  signal?: AbortSignal;
}

export const NO_IMAGE_MESSAGE = 'The image service returned no image. The prompt may have been filtered.';

/** Gives the fields of the answer. Throws the message for the user, or the abort as it is. */
export async function postImageRequest(post: ImagePost): Promise<Record<string, unknown>> {
  const { url, headers, body, apiKey, label, signal } = post;
  let reply: Response;
  let text: string;
  try {
    reply = await fetch(url, {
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

import type { ReasoningEffort } from '../records/model';

export const CLOUD_PROVIDER_ID = 'quorvanel-cloud';

/**
 * Comes before the server's id of a cloud model, so that it can't equal the id of a model used with the user's own key.
 */
export const CLOUD_MODEL_PREFIX = 'cloud-';

export function toServerModelId(modelId: string, serverModelId?: string | null): string {
  if (serverModelId) return serverModelId;
  return modelId.startsWith(CLOUD_MODEL_PREFIX) ? modelId.slice(CLOUD_MODEL_PREFIX.length) : modelId;
}

interface ThinkingChoice {
  reasoningEffort?: ReasoningEffort | null;
  thinkingEnabled?: boolean;
}

/** Returns the `reasoning_effort` of a cloud chat request, or undefined if the model decides. */
export function cloudReasoningEffort({
  reasoningEffort,
  thinkingEnabled,
}: ThinkingChoice): ReasoningEffort | undefined {
  if (reasoningEffort) return reasoningEffort;
  return thinkingEnabled ? 'high' : undefined;
}

/** Returns the arguments of a tool call as the text that its block stores. */
export function toolArgumentsText(toolArguments: unknown): string {
  if (typeof toolArguments === 'string') return toolArguments;
  try {
    return JSON.stringify(toolArguments ?? {}) ?? '{}';
  } catch {
    // Circular values and big integers can't be converted to JSON.
    return '{}';
  }
}

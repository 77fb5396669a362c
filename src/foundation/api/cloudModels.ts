import type { ReasoningEffort } from '../records/model';

export const CLOUD_PROVIDER_ID = 'quorvanel-cloud';

/** The pages name a cloud model by its server id with this prefix, so that it never meets an own-key model's id. */
export const CLOUD_MODEL_PREFIX = 'cloud-';

export function toServerModelId(modelId: string, serverModelId?: string | null): string {
  if (serverModelId) return serverModelId;
  return modelId.startsWith(CLOUD_MODEL_PREFIX) ? modelId.slice(CLOUD_MODEL_PREFIX.length) : modelId;
}

interface ThinkingChoice {
  reasoningEffort?: ReasoningEffort | null;
  thinkingEnabled?: boolean;
}

/** The `reasoning_effort` of a cloud chat request, or undefined when the model decides. */
export function cloudReasoningEffort({
  reasoningEffort,
  thinkingEnabled,
}: ThinkingChoice): ReasoningEffort | undefined {
  if (reasoningEffort) return reasoningEffort;
  return thinkingEnabled ? 'high' : undefined;
}

/** The arguments of a tool call as the text that its block stores. */
export function toolArgumentsText(toolArguments: unknown): string {
  if (typeof toolArguments === 'string') return toolArguments;
  try {
    return JSON.stringify(toolArguments ?? {}) ?? '{}';
  } catch {
    // Circular values and big integers have no JSON form.
    return '{}';
  }
}

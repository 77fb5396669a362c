/*
 * Builds the version data that is sent for an Agent, from the chosen model, the prompt and
 * policies that are the same for every Agent.
 */
import { toServerModelId } from '../../../foundation/api/cloudModels';
import type { ModelDescriptor } from '../../../foundation/records/model';
import type { AgentVersionInput } from '../../wire/agents';

/** What every Agent may read and spend for one reply. Users can't change it. */
export const VERSION_POLICIES = {
  execution_mode: 'cloud_managed',
  context_policy: { max_messages: 50, max_bytes: 262_144, max_input_tokens: 32_768 },
  memory_policy: { mode: 'none' },
  safety_policy: { allow_secret_conversations: false },
  invocation_policy: { direct_mode: 'auto', group_mode: 'mention_only' },
  budget_policy: {
    max_steps: 1,
    max_input_tokens: 32_768,
    max_output_tokens: 4_096,
    max_duration_seconds: 120,
    max_cost_microusd: 100_000,
  },
  skills: [],
} satisfies Partial<AgentVersionInput>;

export function agentVersionInput(model: ModelDescriptor, prompt: string): AgentVersionInput {
  // The policies are spread first, so the fields below win if a key is ever in both. A prompt of
  // only spaces becomes an empty string.
  return {
    ...VERSION_POLICIES,
    model_provider: model.provider,
    model_id: toServerModelId(model.id, model.cloudModelId),
    system_prompt: prompt.trim(),
  };
}

import type { AgentVersionInput } from '../wire/agents';
import { VERSION_POLICIES } from './screens/agentVersionInput';

/** A valid version of an Agent. */
export const testVersion: AgentVersionInput = {
  ...VERSION_POLICIES,
  model_provider: 'openai',
  model_id: 'm',
  system_prompt: 'Be kind.',
};

import type { AgentVersionInput } from '../wire/agents';
import { VERSION_POLICIES } from './screens/agentVersionInput';

/** What an Agent is made of in tests. */
export const testVersion: AgentVersionInput = {
  ...VERSION_POLICIES,
  model_provider: 'openai',
  model_id: 'm',
  system_prompt: 'Be kind.',
};

import { agentCalls } from './agentCalls';
import { conversationCalls } from './conversationCalls';
import { groupCalls } from './groupCalls';
import { messageCalls } from './messageCalls';

/** All requests for Messages and Agents. Each resolves to an envelope with validated data, and never rejects. */
export const imApi = { ...conversationCalls, ...messageCalls, ...groupCalls, ...agentCalls };

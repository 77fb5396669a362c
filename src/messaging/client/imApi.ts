import { agentCalls } from './agentCalls';
import { conversationCalls } from './conversationCalls';
import { groupCalls } from './groupCalls';
import { messageCalls } from './messageCalls';

/** Messages and Agents. Every reply is an envelope whose data has been checked; the calls don't throw. */
export const imApi = { ...conversationCalls, ...messageCalls, ...groupCalls, ...agentCalls };

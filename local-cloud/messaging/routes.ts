import type { AccountRoute } from '../http';
import { agentDirectRoutes } from './agentDirects';
import { agentRoutes } from './agentRoutes';
import { conversationRoutes } from './conversationRoutes';
import { groupRoutes } from './groupRoutes';
import { signedRoutes } from './imCall';
import { installationRoutes } from './installations';

/**
 * Direct messages, Groups and Agents. Routes with fixed paths come first, because a variable part would match them,
 * too.
 */
export const messagingRoutes: Record<string, AccountRoute> = {
  ...installationRoutes,
  ...signedRoutes({ ...groupRoutes, ...agentRoutes, ...agentDirectRoutes, ...conversationRoutes }),
};

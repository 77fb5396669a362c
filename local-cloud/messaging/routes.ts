import type { AccountRoute } from '../http';
import { agentDirectRoutes } from './agentDirects';
import { agentRoutes } from './agentRoutes';
import { conversationRoutes } from './conversationRoutes';
import { groupRoutes } from './groupRoutes';
import { signedRoutes } from './imCall';
import { installationRoutes } from './installations';

/** Direct messages, Groups and Agents. The names that stand whole in a path come before those that take anything. */
export const messagingRoutes: Record<string, AccountRoute> = {
  ...installationRoutes,
  ...signedRoutes({ ...groupRoutes, ...agentRoutes, ...agentDirectRoutes, ...conversationRoutes }),
};

import type { AccountRoute } from '../http';

/** Direct messages, groups and agents. */
export const messagingRoutes: Record<string, AccountRoute> = {};

import type { AccountRoute } from '../http';

/** Spaces, their discussions and what people answer there. */
export const communityRoutes: Record<string, AccountRoute> = {};

/**
 * Browsers ignore a "User-Agent" that a page sets. A page sends it in this header instead, and the host turns it into
 * the real one, for the servers that it has opened.
 */
export const USER_AGENT_HEADER = 'x-user-agent';

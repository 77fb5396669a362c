/** Returns a random version-4 UUID: the id of a new conversation, message, turn or project. */
export function createRandomId(): string {
  return crypto.randomUUID();
}

/**
 * Returns a time as ISO 8601 UTC with milliseconds, the only format that is stored. Sorted as text, these times are in
 * chronological order.
 */
export function nowIso(time: Date | number = Date.now()): string {
  return new Date(time).toISOString();
}

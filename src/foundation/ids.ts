/** A random version-4 UUID: the id of a new conversation, message, turn or project. */
export function createRandomId(): string {
  return crypto.randomUUID();
}

/** ISO 8601 UTC with milliseconds, the one form of time that is stored: its text order is its time order. */
export function nowIso(time: Date | number = Date.now()): string {
  return new Date(time).toISOString();
}

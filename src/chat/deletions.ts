/** Tombstones: when the cloud, too, had deleted what the user deleted here. Until then the time is infinite. */
const deletionTimes = new Map<string, number>();

/** To be called when the user deletes something, before that is stored. */
export function noteDeletion(id: string): void {
  deletionTimes.set(id, Number.POSITIVE_INFINITY);
}

/** The cloud has deleted it too. */
export function confirmDeletion(id: string): void {
  deletionTimes.set(id, performance.now());
}

/** It came back, because it could not be deleted. */
export function forgetDeletion(id: string): void {
  deletionTimes.delete(id);
}

/** Whether the user has deleted it since this page was opened. */
export function isDeletedHere(id: string): boolean {
  return deletionTimes.has(id);
}

/** Whether what was read or asked for at a moment of `performance.now` may still hold something deleted. */
export function isDeletedSince(id: string, moment: number): boolean {
  return (deletionTimes.get(id) ?? -1) > moment;
}

const deletionTimes = new Map<string, number>();

/** To be called when the user deletes something, and again when the cloud has confirmed that. */
export function noteDeletion(id: string): void {
  deletionTimes.set(id, performance.now());
}

/** It came back, because it could not be deleted. */
export function forgetDeletion(id: string): void {
  deletionTimes.delete(id);
}

/** Whether something was deleted after a moment of `performance.now`. What was asked for before still holds it. */
export function isDeletedSince(id: string, moment: number): boolean {
  return (deletionTimes.get(id) ?? -1) > moment;
}

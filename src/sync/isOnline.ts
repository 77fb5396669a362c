/** False only when the system says that there is no network; true doesn't promise that the cloud can be reached. */
export function isOnline(): boolean {
  return globalThis.navigator?.onLine !== false;
}

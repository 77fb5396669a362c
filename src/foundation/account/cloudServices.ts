/** Something that runs for a signed-in account. */
export interface RunningService {
  /** `isCurrent` turns false at sign-out: whatever arrives afterwards belongs to nobody. */
  start(isCurrent: () => boolean): unknown;
  stop?(): unknown;
}

interface CloudService {
  /** Read before "failed" in the log, such as "Cloud sync init". */
  name: string;
  load(): Promise<RunningService>;
}

let services: readonly CloudService[] = [];
const loadedServices = new Map<CloudService, RunningService>();

/** Generation counter: grows at every stop. A start that finds it changed does nothing. */
let runCounter = 0;

/** Called once, by the page entry: the services live in folders that this one does not know. */
export function registerCloudServices(registered: readonly CloudService[]): void {
  services = registered;
}

/** Starts every service in its order; none waits for another, and none starts once its run is over. */
export function startRegisteredServices(isSignedIn: () => boolean): void {
  const run = runCounter;
  const isCurrent = () => run === runCounter && isSignedIn();
  for (const service of services) {
    loadService(service)
      .then((loaded) => (isCurrent() ? loaded.start(isCurrent) : undefined))
      .catch((error: unknown) => console.warn(`[user-store] ${service.name} failed:`, error));
  }
}

/** Settles when every service has stopped, also those that were still loading. */
export async function stopCloudServices(): Promise<void> {
  runCounter++;
  await Promise.allSettled(
    services.map(async (service) => {
      const loaded = loadedServices.get(service) ?? (await loadService(service));
      await loaded.stop?.();
    }),
  );
}

async function loadService(service: CloudService): Promise<RunningService> {
  const loaded = await service.load();
  loadedServices.set(service, loaded);
  return loaded;
}

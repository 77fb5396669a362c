/** A service that runs while an account is signed in, such as sync. */
export interface RunningService {
  /** `isCurrent` returns false after the sign-out: ignore everything that arrives from then on. */
  start(isCurrent: () => boolean): unknown;
  stop?(): unknown;
}

interface CloudService {
  /** Comes before "failed" in the log, such as "Cloud sync init". */
  name: string;
  load(): Promise<RunningService>;
}

let services: readonly CloudService[] = [];
const loadedServices = new Map<CloudService, RunningService>();

/** Generation counter, increased at each stop: services that started loading before it won't start. */
let runCounter = 0;

/** Called once by the page entry, because this layer can't import the services' folders. */
export function registerCloudServices(registered: readonly CloudService[]): void {
  services = registered;
}

/**
 * Starts all services without waiting for one another. A service that is still loading at the sign-out is not started.
 */
export function startRegisteredServices(isSignedIn: () => boolean): void {
  const run = runCounter;
  const isCurrent = () => run === runCounter && isSignedIn();
  for (const service of services) {
    loadService(service)
      .then((loaded) => (isCurrent() ? loaded.start(isCurrent) : undefined))
      .catch((error: unknown) => console.warn(`[user-store] ${service.name} failed:`, error));
  }
}

/** Resolves once all services have stopped, including those that were still loading. */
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

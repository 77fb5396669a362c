import { bringCloudModelCatalog } from '../chat/models/accountModelState';
import { useConnectorsStore } from '../connectors/connectorsStore';
import { registerCloudServices } from '../foundation/account/cloudServices';
import { ADVANCED_WORKSPACE_ENABLED } from '../foundation/buildFlags';

/** Registers the services that run while an account is signed in. Code that only they need is loaded at sign-in. */
export function registerAccountServices(): void {
  const loadSync = () => import('../sync/cloudSyncServices');
  registerCloudServices([
    { name: 'Cloud sync init', load: async () => (await loadSync()).cloudSyncService },
    { name: 'Settings sync init', load: async () => (await loadSync()).settingsSyncService },
    { name: 'Model catalog refresh', load: async () => ({ start: bringCloudModelCatalog }) },
    { name: 'Connector hydration', load: async () => ({ start: useConnectorsStore.getState().hydrateCloud }) },
    {
      name: 'Library storage refresh',
      async load() {
        const { refreshLibraryStorage, useFileLibraryStore } = await import('../library/fileLibraryStore');
        return { start: refreshLibraryStorage, stop: useFileLibraryStore.getState().clear };
      },
    },
    { name: 'Memory hydration', load: async () => (await loadSync()).memoryService },
    ...(ADVANCED_WORKSPACE_ENABLED
      ? [
          {
            name: 'Notebook hydration',
            load: async () => (await import('../library/notebookService')).notebookService,
          },
        ]
      : []),
  ]);
}

import { registerCloudServices } from '../foundation/cloudServices';

/** Lets the account's data follow it to other devices. Loaded only for somebody who is signed in. */
export function registerSync(): void {
  const load = () => import('../sync/cloudSyncServices');
  registerCloudServices([
    { name: 'Cloud sync init', load: async () => (await load()).cloudSyncService },
    { name: 'Settings sync init', load: async () => (await load()).settingsSyncService },
  ]);
}

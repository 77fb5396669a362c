import { hydrateAccountModelState } from '../chat/models/accountModelState';
import { resetModelSelection } from '../chat/models/resetModelSelection';
import { mirrorAppSettings } from '../foundation/appSettings/appSettingsMirror';
import { hydrateSearchSettings } from '../foundation/webSearch/searchStore';
import { loadDrafts } from './persistDrafts';

const loaders = new Set<() => Promise<void>>();

/** For preferences of folders above: they are loaded together with the account's others. */
export function onAccountStateLoad(load: () => Promise<void>): void {
  loaders.add(load);
}

/** Loads the account's models, keys and newest settings, and starts with the model that it used last. */
export async function loadAccountState(): Promise<void> {
  await Promise.all([
    hydrateAccountModelState(),
    hydrateSearchSettings(),
    mirrorAppSettings(),
    loadDrafts(),
    ...[...loaders].map((load) => load()),
  ]);
  await resetModelSelection();
}

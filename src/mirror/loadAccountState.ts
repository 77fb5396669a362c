import { hydrateAccountModelState } from '../chat/models/accountModelState';
import { resetModelSelection } from '../chat/resetModelSelection';
import { mirrorAppSettings } from '../foundation/appSettingsMirror';
import { hydrateSearchSettings } from '../foundation/searchStore';

/** Loads the account's models, keys and newest settings, and starts with the model that it used last. */
export async function loadAccountState(): Promise<void> {
  await Promise.all([hydrateAccountModelState(), hydrateSearchSettings(), mirrorAppSettings()]);
  await resetModelSelection();
}

import { hydrateAccountModelState } from '../chat/models/accountModelState';
import { resetModelSelection } from '../chat/resetModelSelection';
import { hydrateSearchSettings } from '../foundation/searchStore';

/** Loads the account's models and keys, and starts with the model that it used last. */
export async function loadAccountState(): Promise<void> {
  await Promise.all([hydrateAccountModelState(), hydrateSearchSettings()]);
  await resetModelSelection();
}

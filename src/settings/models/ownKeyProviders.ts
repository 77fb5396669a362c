import { OWN_KEY_PROVIDER_ENTRIES } from '../../chat/providers/providers';

/** All providers that are used with the user's own key, in the order of the settings. */
export const OWN_KEY_PROVIDERS = OWN_KEY_PROVIDER_ENTRIES.map(([id, facts]) => ({ id, ...facts }));

export type OwnKeyProvider = (typeof OWN_KEY_PROVIDERS)[number];

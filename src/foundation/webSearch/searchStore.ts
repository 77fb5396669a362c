import { create } from 'zustand';
import { errorMessage } from '../../../common/errorMessage';
import { fieldsOf } from '../../../common/jsonObject';
import { dbService } from '../../persistence/dbService';
import {
  type AccountStorageScope,
  getBrowserStorage,
  readAccountStorage,
  removeStorageKey,
  writeAccountStorage,
} from '../account/accountStorage';
import { currentAccountScope, isCurrentAccountScope } from '../account/currentAccountScope';
import { type SearchDepth, TavilySearchProvider } from './tavilySearchProvider';

interface SearchPreferences {
  provider: 'tavily';
  /** 4 to 10. */
  maxResults: number;
  searchDepth: SearchDepth;
}

export interface SearchConfiguration extends SearchPreferences {
  /** In the web build it isn't stored, and is lost when the page closes. */
  apiKey: string;
  /** Whether a search with this key has worked. */
  isVerified: boolean;
  /** A key is stored, but can't be decrypted, because the keyring was reset. */
  isKeyUnreadable: boolean;
}

/** Each action resolves once its change is stored, and rejects if that fails. */
interface SearchSettingsState extends SearchConfiguration {
  /** Why the last save or load failed. */
  persistenceError: string | null;
  setProvider(provider: SearchPreferences['provider']): Promise<void>;
  setApiKey(apiKey: string): Promise<void>;
  setVerified(isVerified: boolean): Promise<void>;
  setMaxResults(maxResults: number): Promise<void>;
  setSearchDepth(searchDepth: SearchDepth): Promise<void>;
}

const DEFAULTS: SearchConfiguration = {
  provider: 'tavily',
  apiKey: '',
  isVerified: false,
  isKeyUnreadable: false,
  maxResults: 6,
  searchDepth: 'basic',
};

const PREFERENCES_SETTING = 'search.configuration.v1';
const KEY_PROVIDER = 'search:tavily';
const WEB_STORAGE_KEY = 'quorvanel:search-config';

export const useSearchSettingsStore = create<SearchSettingsState>()(() => ({
  ...DEFAULTS,
  persistenceError: null,
  setProvider: (provider) => save({ provider, isVerified: false }, true),
  setApiKey: (apiKey) => save({ apiKey, isVerified: false, isKeyUnreadable: false }, true),
  setVerified: (isVerified) => save({ isVerified }, true),
  setMaxResults: (maxResults) => save({ maxResults: clampResultCount(Math.round(maxResults)) }, false),
  setSearchDepth: (searchDepth) => save({ searchDepth }, false),
}));

// Earlier versions stored the settings and the key where every account on the machine could read them.
removeStorageKey(getBrowserStorage(), WEB_STORAGE_KEY);

let saveQueue: Promise<void> = Promise.resolve();

async function save(changes: Partial<SearchConfiguration>, includesKey: boolean): Promise<void> {
  const scope = currentAccountScope();
  if (!scope) throw new Error('A verified account is required');
  const saved = saveQueue.then(() => saveForAccount(scope, changes, includesKey));
  saveQueue = saved.catch(() => {});
  return saved;
}

async function saveForAccount(scope: AccountStorageScope, changes: Partial<SearchConfiguration>, includesKey: boolean) {
  try {
    if (!isCurrentAccountScope(scope)) throw new Error('The active account changed before saving search settings');
    // Read only now, so that it includes the changes of the saves before this one.
    const configuration = { ...useSearchSettingsStore.getState(), ...changes };
    await persistSearchSettings(configuration, includesKey, scope);
    if (!isCurrentAccountScope(scope)) throw new Error('The active account changed while saving search settings');
    useSearchSettingsStore.setState({ ...changes, persistenceError: null });
  } catch (error) {
    if (isCurrentAccountScope(scope)) useSearchSettingsStore.setState({ persistenceError: errorMessage(error) });
    throw error;
  }
}

/** On the desktop the key is stored encrypted in the database. In the web build it isn't stored at all. */
export async function persistSearchSettings(
  { apiKey, isVerified, ...preferences }: SearchConfiguration,
  includesKey: boolean,
  scope: AccountStorageScope,
): Promise<void> {
  const stored = normalizePreferences(preferences);
  if (!dbService.isAvailable) {
    const isWritten = writeAccountStorage(getBrowserStorage(), WEB_STORAGE_KEY, scope, JSON.stringify(stored));
    if (!isWritten) throw new Error('Account search preferences could not be persisted');
    return;
  }
  if (includesKey && apiKey) {
    await dbService.providers.upsert({ id: `pc-${KEY_PROVIDER}`, provider: KEY_PROVIDER, apiKey, isVerified });
  } else if (includesKey) {
    await dbService.providers.delete(KEY_PROVIDER);
  }
  await dbService.settings.set(PREFERENCES_SETTING, stored);
}

/** Loads the settings of the signed-in account; a guest gets the defaults. */
export async function hydrateSearchSettings(): Promise<void> {
  removeStorageKey(getBrowserStorage(), WEB_STORAGE_KEY);
  const scope = currentAccountScope();
  if (!scope) {
    useSearchSettingsStore.setState({ ...DEFAULTS, persistenceError: null });
    return;
  }
  try {
    const configuration = dbService.isAvailable ? await readFromDatabase() : readFromBrowser(scope);
    if (isCurrentAccountScope(scope)) useSearchSettingsStore.setState({ ...configuration, persistenceError: null });
  } catch (error) {
    if (!isCurrentAccountScope(scope)) return;
    console.warn('[SearchStore] Account search hydration failed:', error);
    useSearchSettingsStore.setState({ ...DEFAULTS, persistenceError: errorMessage(error) });
  }
}

async function readFromDatabase(): Promise<SearchConfiguration> {
  const [preferences, keyRow] = await Promise.all([
    dbService.settings.get<unknown>(PREFERENCES_SETTING, null),
    dbService.providers.getByProvider(KEY_PROVIDER),
  ]);
  const apiKey = keyRow?.api_key ?? '';
  return {
    ...normalizePreferences(preferences),
    apiKey,
    isVerified: apiKey !== '' && keyRow?.is_verified === 1,
    isKeyUnreadable: keyRow?.api_key === '',
  };
}

function readFromBrowser(scope: AccountStorageScope): SearchConfiguration {
  const text = readAccountStorage(getBrowserStorage(), WEB_STORAGE_KEY, scope);
  let preferences: unknown = null;
  try {
    preferences = JSON.parse(text ?? 'null');
  } catch {
    // A damaged entry counts as missing.
  }
  return { ...normalizePreferences(preferences), apiKey: '', isVerified: false, isKeyUnreadable: false };
}

function normalizePreferences(value: unknown): SearchPreferences {
  const stored = fieldsOf(value);
  return {
    provider: 'tavily',
    maxResults: clampResultCount(Number(stored.maxResults) || DEFAULTS.maxResults),
    searchDepth: stored.searchDepth === 'advanced' ? 'advanced' : 'basic',
  };
}

function clampResultCount(count: number): number {
  return Math.min(10, Math.max(4, count));
}

let lastSearchProvider: TavilySearchProvider | null = null;

/** Memoized: returns the same client for the same key, or null without a key. */
export function getSearchProvider(
  provider: SearchPreferences['provider'],
  apiKey: string,
): TavilySearchProvider | null {
  const key = apiKey.trim();
  if (!key) return null;
  const isSame = lastSearchProvider?.id === provider && lastSearchProvider.apiKey === key;
  if (!isSame) lastSearchProvider = new TavilySearchProvider(key);
  return lastSearchProvider;
}

export function currentSearchProvider(): TavilySearchProvider | null {
  const { provider, apiKey } = useSearchSettingsStore.getState();
  return getSearchProvider(provider, apiKey);
}

/** Returns whether the user has a search key, which lets models search the web that can't do it themselves. */
export function hasSearchApiKey(): boolean {
  return useSearchSettingsStore.getState().apiKey.trim() !== '';
}

/*
 * Tests the search settings against two maps that stand in for the database, one for preferences
 * and one for API keys. Before each test the maps are emptied, an account signs in and the
 * settings are hydrated. This order matters: the store outlives a test, and hydrating from empty
 * maps is what puts it back to its defaults.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ProviderRow } from '../../../common/bridge/bridgeTypes';
import { dbService } from '../../persistence/dbService';
import type { UserProfile } from '../account/userProfile';
import { useUserStore } from '../account/userStore';
import { getSearchProvider, hydrateSearchSettings, useSearchSettingsStore } from './searchStore';

const search = () => useSearchSettingsStore.getState();
const stored = new Map<string, unknown>();
const keys = new Map<string, unknown>();

/**
 * Switches the account at once, without hydrating, so a test can change it while a save is
 * waiting.
 */
function signIn(id: string | null) {
  useUserStore.setState({
    isHydrated: true,
    isAuthenticated: id !== null,
    isGuest: id === null,
    currentUser: id === null ? null : ({ id } as UserProfile),
  });
}

beforeEach(async () => {
  stored.clear();
  keys.clear();
  vi.spyOn(dbService, 'isAvailable', 'get').mockReturnValue(true);
  vi.spyOn(dbService.settings, 'get').mockImplementation(async (key) => stored.get(key));
  vi.spyOn(dbService.settings, 'set').mockImplementation(async (key, value) => void stored.set(key, value));
  vi.spyOn(dbService.providers, 'getByProvider').mockResolvedValue(null);
  vi.spyOn(dbService.providers, 'delete').mockImplementation(async (provider) => void keys.delete(provider));
  vi.spyOn(dbService.providers, 'upsert').mockImplementation(async (config) => {
    keys.set(config.provider, config);
    return {} as ProviderRow;
  });
  signIn('ada');
  await hydrateSearchSettings();
});

// Saves run one after the other, and the second reads the store after the first has updated it.
// Otherwise it would write back the old `maxResults`. 7.5 is rounded to 8, which is within 4 to
// 10.
test('two quick changes are both stored', async () => {
  await Promise.all([search().setMaxResults(7.5), search().setSearchDepth('advanced')]);
  expect(stored.get('search.configuration.v1')).toEqual({ provider: 'tavily', maxResults: 8, searchDepth: 'advanced' });
  expect(search()).toMatchObject({ maxResults: 8, searchDepth: 'advanced' });
});

test('a new key has to be verified again, and an empty one is deleted', async () => {
  await search().setApiKey('one');
  await search().setVerified(true);
  await search().setApiKey('two');
  expect(search().isVerified).toBe(false);
  expect(keys.get('search:tavily')).toMatchObject({ id: 'pc-search:tavily', apiKey: 'two', isVerified: false });
  await search().setApiKey('');
  expect(keys.size).toBe(0);
});

// Both saves note their account when called, but start in a later microtask, when `grace` is
// already signed in. The error is not put in the store, because it would show up for the wrong
// account.
test('a save does not reach an account that signed in after it started', async () => {
  const first = search().setMaxResults(9);
  const second = search().setMaxResults(10);
  signIn('grace');
  await expect(first).rejects.toThrow('The active account changed before saving search settings');
  await expect(second).rejects.toThrow('The active account changed');
  expect(stored.size).toBe(0);
  expect(search()).toMatchObject({ maxResults: 6, persistenceError: null });
});

// Rejected before the save is queued, so `persistenceError` is not touched.
test('a guest cannot save', async () => {
  signIn(null);
  await expect(search().setMaxResults(9)).rejects.toThrow('A verified account is required');
  expect(search().persistenceError).toBeNull();
});

// 'abc' becomes NaN and falls back to 6, while 25 is a number and is clamped to 10.
describe('loading', () => {
  test.each([
    [
      { maxResults: 'abc', searchDepth: 'deep', provider: 'bing' },
      { maxResults: 6, searchDepth: 'basic', provider: 'tavily' },
    ],
    [
      { maxResults: 25, searchDepth: 'advanced' },
      { maxResults: 10, searchDepth: 'advanced' },
    ],
  ])('brings %j within the limits', async (value, expected) => {
    stored.set('search.configuration.v1', value);
    await hydrateSearchSettings();
    expect(search()).toMatchObject(expected);
  });

  test('reports a database failure, and uses the defaults', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Only the key fails to load here, but both reads are awaited together, so the preferences
    // fall back too.
    vi.mocked(dbService.providers.getByProvider).mockRejectedValue(new Error('locked'));
    await hydrateSearchSettings();
    expect(search()).toMatchObject({ apiKey: '', persistenceError: 'locked' });
  });
});

test('the same key gets the same client', () => {
  expect(getSearchProvider('tavily', ' key ')).toBe(getSearchProvider('tavily', 'key'));
  expect(getSearchProvider('tavily', '  ')).toBeNull();
});

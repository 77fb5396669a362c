/*
 * Loads and stores the user's committee settings and custom presets, in the local database of the
 * desktop app or in the browser's storage for the account. Writers log a failure instead of
 * passing it on, so the state in memory can be ahead of what is stored. Reading collects raw
 * values from either place and then replaces unusable settings with defaults. The account is
 * compared again after the read, which may take a while on the desktop.
 */
import {
  type AccountStorageScope,
  getBrowserStorage,
  readAccountStorage,
  removeStorageKey,
  writeAccountStorage,
} from '../foundation/account/accountStorage';
import { currentAccountScope, isCurrentAccountScope } from '../foundation/account/currentAccountScope';
import { isDesktopApp } from '../foundation/device/runtime';
import { BUILT_IN_COMMITTEE_PRESETS, COMMITTEE_MAX_MODELS } from '../foundation/messageParts/committee';
import type { CommitteePreset } from '../foundation/records/committeePreset';
import { dbService } from '../persistence/dbService';
import type { CommitteeState } from './committeeState';

/** Each with its key in the local database, and its key in `localStorage` for pages without a database. */
const PREFERENCES = {
  selectedModelIds: ['committee.selected-models.v1', 'quorvanel:committee-selected-models'],
  autoSummary: ['committee.auto-summary.v1', 'quorvanel:committee-auto-summary'],
  summarizerModelId: ['committee.summarizer-model.v1', 'quorvanel:committee-summarizer'],
  panelThinking: ['committee.panel-thinking.v1', 'quorvanel:committee-panel-thinking'],
} as const;
/**
 * In the browser all custom presets form one list under this key, while the database is updated by
 * single preset.
 */
const CUSTOM_PRESETS_KEY = 'quorvanel:committee-custom-presets';

type Preference = keyof typeof PREFERENCES;
type Preferences = Pick<CommitteeState, Preference | 'presets'>;

/**
 * Handed out as this very object, so callers must not change its arrays in place.
 */
export const DEFAULT_COMMITTEE_PREFERENCES: Preferences = {
  selectedModelIds: [],
  autoSummary: true,
  summarizerModelId: null,
  panelThinking: true,
  presets: [...BUILT_IN_COMMITTEE_PRESETS],
};

/**
 * Returns before a desktop write has finished, so the caller can neither wait for it nor learn
 * that it failed. Without an account, nothing is stored.
 */
export function persistCommitteePreference<Name extends Preference>(name: Name, value: CommitteeState[Name]): void {
  const scope = currentAccountScope();
  if (!scope) return;
  const [desktopKey, webKey] = PREFERENCES[name];
  if (isDesktopApp()) {
    dbService.settings.set(desktopKey, value).catch((error) => {
      console.error(`[CommitteeStore] Failed to persist ${desktopKey}:`, error);
    });
  } else if (!writeAccountStorage(getBrowserStorage(), webKey, scope, JSON.stringify(value))) {
    console.error(`[CommitteeStore] Failed to persist ${desktopKey}`);
  }
}

/**
 * The database needs just the changed preset, but the browser rewrites the whole list, so
 * `presets` must already contain the change.
 */
export function persistCustomPreset(preset: CommitteePreset, presets: readonly CommitteePreset[]): void {
  if (isDesktopApp()) {
    dbService.committeePresets.upsert(preset).catch((error) => {
      console.error('[CommitteeStore] Failed to persist custom preset:', error);
    });
  } else writeWebPresets(presets);
}

/**
 * `presets` must no longer contain the deleted one, because the browser branch ignores `id`.
 */
export function forgetCustomPreset(id: string, presets: readonly CommitteePreset[]): void {
  if (isDesktopApp()) {
    dbService.committeePresets.delete(id).catch((error) => {
      console.error('[CommitteeStore] Failed to delete custom preset:', error);
    });
  } else writeWebPresets(presets);
}

function writeWebPresets(presets: readonly CommitteePreset[]): void {
  // Built-in presets come from the code and are added again on reading, so stored copies would
  // serve no purpose.
  const text = JSON.stringify(presets.filter(({ isBuiltIn }) => !isBuiltIn));
  if (!writeAccountStorage(getBrowserStorage(), CUSTOM_PRESETS_KEY, currentAccountScope(), text)) {
    console.error('[CommitteeStore] Failed to persist account custom presets');
  }
}

/**
 * Resolves to null if the account has changed in the meantime, and to the defaults without an account or after a
 * failure.
 */
export async function readCommitteePreferences(): Promise<Preferences | null> {
  // Earlier versions stored the preferences without an account.
  for (const [, webKey] of Object.values(PREFERENCES)) removeStorageKey(getBrowserStorage(), webKey);
  removeStorageKey(getBrowserStorage(), CUSTOM_PRESETS_KEY);
  const scope = currentAccountScope();
  if (!scope) return DEFAULT_COMMITTEE_PREFERENCES;
  try {
    const [customPresets, values] = isDesktopApp() ? await readDesktop() : readWeb(scope);
    // After a switch during the read, the values could belong to either account. Null lets the
    // caller tell this apart from an account that has no settings.
    if (!isCurrentAccountScope(scope)) return null;
    const { autoSummary, panelThinking, selectedModelIds, summarizerModelId } = values;
    // A stored `false` is kept, while null from a missing entry fails the type check and gives
    // `true`.
    return {
      selectedModelIds: normalizeCommitteeModelIds(selectedModelIds),
      autoSummary: typeof autoSummary === 'boolean' ? autoSummary : true,
      panelThinking: typeof panelThinking === 'boolean' ? panelThinking : true,
      summarizerModelId: typeof summarizerModelId === 'string' && summarizerModelId ? summarizerModelId : null,
      presets: [...BUILT_IN_COMMITTEE_PRESETS, ...customPresets],
    };
  } catch (error) {
    // A read can also fail after a switch, and the defaults must not then be taken for the new
    // account's settings.
    if (!isCurrentAccountScope(scope)) return null;
    console.error('[CommitteeStore] Failed to hydrate account preferences:', error);
    return DEFAULT_COMMITTEE_PREFERENCES;
  }
}

type Stored = [presets: CommitteePreset[], values: Partial<Record<Preference, unknown>>];

async function readDesktop(): Promise<Stored> {
  const names = Object.keys(PREFERENCES) as Preference[];
  // `Promise.all` keeps the order of its requests, so the first result is the preset list and
  // `values[index]` belongs to `names[index]`. One failed request rejects the whole read.
  const [presets, ...values] = await Promise.all([
    dbService.committeePresets.list(),
    ...names.map((name) => dbService.settings.get<unknown>(PREFERENCES[name][0], null)),
  ]);
  return [presets, Object.fromEntries(names.map((name, index) => [name, values[index]]))];
}

function readWeb(scope: AccountStorageScope): Stored {
  // A missing entry is parsed as the text `null`, so it ends like a damaged one. Errors are caught
  // per key, which leaves the other settings intact.
  const read = (key: string): unknown => {
    try {
      return JSON.parse(readAccountStorage(getBrowserStorage(), key, scope) ?? 'null');
    } catch {
      return null; // Damaged, so the default is used.
    }
  };
  const presets = read(CUSTOM_PRESETS_KEY);
  // The first check also keeps null entries from failing at `isBuiltIn`. Other fields of a preset
  // are not examined.
  const custom = Array.isArray(presets) ? presets.filter((preset) => preset && !preset.isBuiltIn) : [];
  return [custom, Object.fromEntries(Object.entries(PREFERENCES).map(([name, [, key]]) => [name, read(key)]))];
}

/**
 * Invalid and repeated ids go first, so that they don't use up places under the limit. The first
 * occurrence keeps its position: `['a', '', 'b', 'a', 3]` becomes `['a', 'b']`.
 */
export function normalizeCommitteeModelIds(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const ids = value.filter((id): id is string => typeof id === 'string' && id !== '');
  return [...new Set(ids)].slice(0, COMMITTEE_MAX_MODELS);
}

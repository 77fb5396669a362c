import { fieldsOf, type JsonObject, parseJsonObject } from '../../../common/jsonObject';
import {
  type AccountStorageScope,
  accountStorageKey,
  getBrowserStorage,
  removeStorageKey,
} from '../account/accountStorage';
import { type AppSettings, filterValidSettings, isSettingKey, isSyncedSetting, type SettingKey } from './appSettings';

/** In milliseconds since the epoch. A setting that was never changed has none. */
export type SettingTimes = Partial<Record<SettingKey, number>>;

interface StoredSettings {
  values: Partial<AppSettings>;
  updatedAt: SettingTimes;
}

const SETTINGS_SCHEMA_VERSION = 3;
const SETTINGS_KEY = 'quorvanel:app-settings';
const DEVICE_KEY = `${SETTINGS_KEY}:device`;
const GUEST_KEY = `${SETTINGS_KEY}:guest`;
// Earlier versions stored everything in one record, later one record per account, whose key didn't contain the server.
const LEGACY_ACCOUNT_KEY_PREFIX = `${SETTINGS_KEY}:account:`;

const NOTHING_STORED: StoredSettings = { values: {}, updatedAt: {} };

/**
 * Returns the key for the synced settings of the selected account, or of a guest. Null if an account has no scope, so
 * that its settings can't be stored.
 */
export function syncedSettingsKey(accountId: string | null, scope: AccountStorageScope | null): string | null {
  if (scope) return accountStorageKey(SETTINGS_KEY, scope);
  return accountId === null ? GUEST_KEY : null;
}

export function loadStoredSettings(syncedKey: string | null): StoredSettings {
  const storage = getBrowserStorage();
  if (!storage) return NOTHING_STORED;
  migrateLegacySettings(storage);
  const device = onlyScope(
    'local',
    readStoredSettings(storage, DEVICE_KEY) ?? readStoredSettings(storage, SETTINGS_KEY),
  );
  const synced = onlyScope('synced', syncedKey === null ? null : readStoredSettings(storage, syncedKey));
  return {
    values: { ...device.values, ...synced.values },
    updatedAt: { ...device.updatedAt, ...synced.updatedAt },
  };
}

/** Returns true only if the synced settings were stored. */
export function saveStoredSettings(syncedKey: string | null, settings: StoredSettings): boolean {
  const storage = getBrowserStorage();
  return (
    storage !== null &&
    writeRecord(storage, DEVICE_KEY, onlyScope('local', settings)) &&
    syncedKey !== null &&
    writeRecord(storage, syncedKey, onlyScope('synced', settings))
  );
}

/**
 * Parses the record of any version and drops invalid values. Settings from versions before 3 have no change times, and
 * get `now`.
 */
function parseStoredSettings(record: JsonObject, now = Date.now()): StoredSettings {
  const version = typeof record._schemaVersion === 'number' ? record._schemaVersion : 1;

  if (version < SETTINGS_SCHEMA_VERSION) {
    const values = filterValidSettings(record);
    if (version < 2 && values.fontSize === 14) delete values.fontSize;
    return { values, updatedAt: Object.fromEntries(Object.keys(values).map((key) => [key, now])) };
  }

  const values = filterValidSettings(fieldsOf(record.values));
  const updatedAt: SettingTimes = Object.fromEntries(
    Object.entries(fieldsOf(record.updatedAt)).filter(([key, time]) => isSettingKey(key) && Number.isFinite(time)),
  );
  // Without a change time, these values are the defaults of an earlier version, not a choice of the user.
  if (values.desktopPetSize === 240 && updatedAt.desktopPetSize === undefined) delete values.desktopPetSize;
  if (values.noteContentWidth === 'full' && updatedAt.noteContentWidth === undefined) delete values.noteContentWidth;
  return { values, updatedAt };
}

/**
 * Keeps the device's settings from the old single record. Drops the account's settings, which may belong to any
 * account.
 */
function migrateLegacySettings(storage: Storage): void {
  try {
    const legacy = storage.getItem(SETTINGS_KEY);
    if (legacy !== null) {
      const old = storage.getItem(DEVICE_KEY) === null ? parseJsonObject(legacy) : null;
      const isKept = !old || writeRecord(storage, DEVICE_KEY, onlyScope('local', parseStoredSettings(old)));
      if (isKept) storage.removeItem(SETTINGS_KEY);
    }
    for (const key of Object.keys(storage)) {
      if (key.startsWith(LEGACY_ACCOUNT_KEY_PREFIX)) removeStorageKey(storage, key);
    }
  } catch {
    // The storage can't be accessed. The next load tries again.
  }
}

function onlyScope(scope: 'local' | 'synced', settings: StoredSettings | null): StoredSettings {
  if (!settings) return NOTHING_STORED;
  const belongs = ([key]: [string, unknown]) => isSyncedSetting(key as SettingKey) === (scope === 'synced');
  return {
    values: Object.fromEntries(Object.entries(settings.values).filter(belongs)),
    updatedAt: Object.fromEntries(Object.entries(settings.updatedAt).filter(belongs)),
  };
}

/** Returns null if there is no entry. An entry that can't be read counts as empty. */
function readStoredSettings(storage: Storage, key: string): StoredSettings | null {
  try {
    const text = storage.getItem(key);
    return text === null ? null : parseStoredSettings(parseJsonObject(text) ?? {});
  } catch {
    return NOTHING_STORED;
  }
}

function writeRecord(storage: Storage, key: string, { values, updatedAt }: StoredSettings): boolean {
  try {
    storage.setItem(key, JSON.stringify({ _schemaVersion: SETTINGS_SCHEMA_VERSION, values, updatedAt }));
    return true;
  } catch {
    return false;
  }
}

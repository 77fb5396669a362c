import { fieldsOf, type JsonObject, parseJsonObject } from '../../../common/jsonObject';
import {
  type AccountStorageScope,
  accountStorageKey,
  getBrowserStorage,
  removeStorageKey,
} from '../account/accountStorage';
import { type AppSettings, filterValidSettings, isSettingKey, isSyncedSetting, type SettingKey } from './appSettings';

/** Milliseconds since the epoch; a setting that nobody has changed has none. */
export type SettingTimes = Partial<Record<SettingKey, number>>;

export interface StoredSettings {
  values: Partial<AppSettings>;
  updatedAt: SettingTimes;
}

const SETTINGS_SCHEMA_VERSION = 3;
const SETTINGS_KEY = 'quorvanel:app-settings';
const DEVICE_KEY = `${SETTINGS_KEY}:device`;
const GUEST_KEY = `${SETTINGS_KEY}:guest`;
// Earlier versions kept everything in one record, then one for each account under a key that any server could share.
const LEGACY_ACCOUNT_KEY_PREFIX = `${SETTINGS_KEY}:account:`;

const NOTHING_STORED: StoredSettings = { values: {}, updatedAt: {} };

/** Where the synced settings of the selected account are, or of a guest. Null: an account without a place of its own. */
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

/** True only when the synced settings are really stored. */
export function saveStoredSettings(syncedKey: string | null, settings: StoredSettings): boolean {
  const storage = getBrowserStorage();
  return (
    storage !== null &&
    writeRecord(storage, DEVICE_KEY, onlyScope('local', settings)) &&
    syncedKey !== null &&
    writeRecord(storage, syncedKey, onlyScope('synced', settings))
  );
}

export function toSettingsRecord({ values, updatedAt }: StoredSettings): JsonObject {
  return { _schemaVersion: SETTINGS_SCHEMA_VERSION, values, updatedAt };
}

/** Reads the record of any version, and keeps what is valid in it. */
export function parseStoredSettings(record: JsonObject, now = Date.now()): StoredSettings {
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
  // Without a time these are the defaults of an earlier version, not a choice.
  if (values.desktopPetSize === 240 && updatedAt.desktopPetSize === undefined) delete values.desktopPetSize;
  if (values.noteContentWidth === 'full' && updatedAt.noteContentWidth === undefined) delete values.noteContentWidth;
  return { values, updatedAt };
}

/** Keeps the device's part of the old single record. Its account part may belong to anybody, so that is dropped. */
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
    // Storage that refuses access has nothing to bring over; the next load tries again.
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

/** Null when there is no entry; an entry that cannot be read counts as an empty one. */
function readStoredSettings(storage: Storage, key: string): StoredSettings | null {
  try {
    const text = storage.getItem(key);
    return text === null ? null : parseStoredSettings(parseJsonObject(text) ?? {});
  } catch {
    return NOTHING_STORED;
  }
}

function writeRecord(storage: Storage, key: string, settings: StoredSettings): boolean {
  try {
    storage.setItem(key, JSON.stringify(toSettingsRecord(settings)));
    return true;
  } catch {
    return false;
  }
}

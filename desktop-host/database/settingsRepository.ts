/*
 * Keeps settings as JSON text in `app_settings`, one row for each key. Writes check the key first
 * and then go through `store`, which inserts the row or replaces its value and time. Protected
 * keys can still be read one at a time with `get` or `getRaw`, but `getAll` leaves them out, and
 * `set`, `setMany` and `delete` throw for them.
 */
import type { Database } from 'better-sqlite3';
import { isProfileBindingKey } from './profileBinding';

/** Returns whether only the host may write a setting. */
function isMainManagedSettingKey(key: unknown): boolean {
  return key === 'work.browser-automation-consent.v1';
}

function isProtectedKey(key: unknown): boolean {
  return isProfileBindingKey(key) || isMainManagedSettingKey(key);
}

function assertWritable(key: unknown): void {
  if (isProtectedKey(key)) throw new Error('This local profile setting is main-process managed');
}

export function createSettingsRepository(db: Database) {
  // Keys are bound by name. If they were bound by position, an array with one key would count as the key itself, and
  // would pass the check for protected keys.
  const selectValue = db.prepare<{ key: string }, string>('SELECT value FROM app_settings WHERE key = @key').pluck();
  const selectAll = db.prepare<[], { key: string; value: string }>('SELECT key, value FROM app_settings ORDER BY key');
  const upsert = db.prepare(`
    INSERT INTO app_settings (key, value, updated_at) VALUES (@key, @value, @now)
    ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at
  `);
  const deleteRow = db.prepare('DELETE FROM app_settings WHERE key = @key');

  function store(key: string, value: unknown, now = new Date().toISOString()): void {
    // `JSON.stringify(undefined)` returns no text, so `undefined` is stored as `null`.
    upsert.run({ key, value: JSON.stringify(value ?? null), now });
  }

  const getRaw = (key: string) => selectValue.get({ key }) ?? null;

  return {
    getRaw,

    get(key: string, fallback?: unknown): unknown {
      const text = getRaw(key);
      // Only a missing row or damaged text gives the fallback. A stored `null` is the text "null",
      // and is returned as null.
      return text === null ? fallback : parseJson(text, fallback);
    },

    getAll(): Record<string, unknown> {
      const rows = selectAll.all().filter(({ key }) => !isProtectedKey(key));
      // A damaged value is its own fallback, so its key still appears, with the raw text.
      return Object.fromEntries(rows.map(({ key, value }) => [key, parseJson(value, value)]));
    },

    set(key: string, value: unknown): void {
      assertWritable(key);
      store(key, value);
    },

    setMany: db.transaction((values: Record<string, unknown>): void => {
      // One protected key refuses the whole call before anything is written. If a later write
      // fails, the transaction takes back the earlier ones.
      Object.keys(values).forEach(assertWritable);
      const now = new Date().toISOString();
      for (const [key, value] of Object.entries(values)) store(key, value, now);
    }),

    /** Only for the host: no channel calls this. */
    setMainProcessManaged(key: string, value: unknown): void {
      // A profile binding key that isn't main-managed fails here as it does in `set`, so no method
      // of the repository writes it.
      if (!isMainManagedSettingKey(key)) throw new Error('Setting is not registered as main-process managed');
      store(key, value);
    },

    delete(key: string): void {
      assertWritable(key);
      deleteRow.run({ key });
    },
  };
}

function parseJson(text: string, fallback: unknown): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return fallback;
  }
}

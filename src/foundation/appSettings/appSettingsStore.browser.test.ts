/*
 * Checks the settings store together with its storage and its effects on the document. A test
 * changes settings through the store, or writes records to `localStorage` and calls `hydrate`,
 * then reads the result from the store, the document or the storage. The store and its selected
 * account outlive a single test, so each one starts as a guest with cleared storage, at the fixed
 * time `NOW`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { accountStorageKey, accountStorageScope } from '../account/accountStorage';
import {
  onSyncedSettingChange,
  startAppSettings,
  switchSettingsAccount,
  useAppSettingsStore,
} from './appSettingsStore';

const settings = () => useAppSettingsStore.getState();
const NOW = Date.parse('2026-03-01T09:00:00Z');

/**
 * The suffix picks the record: `:guest` or `:device`, or an empty one for the old single record.
 */
function store(key: string, record: unknown) {
  localStorage.setItem(`quorvanel:app-settings${key}`, JSON.stringify(record));
}

beforeEach(() => {
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] });
  localStorage.clear();
  switchSettingsAccount(null);
  // Switching to the account that is already selected loads nothing, so after a test that ended as
  // a guest, this call is what drops its values and change times.
  settings().hydrate();
});

afterEach(() => {
  vi.useRealTimers();
  window.desktopBridge = undefined;
});

test('a setter clamps its value, and the sync is notified only of real changes', () => {
  const onChange = vi.fn();
  const remove = onSyncedSettingChange(onChange);
  settings().setFontSize(25);
  // The 25 before was clamped to 20, so this call finds the same value and returns without a
  // notification.
  settings().setFontSize(20);
  settings().setSystemPrompt('x'.repeat(9000));
  // 170 is within no clamp: the setter ignores it as invalid, and the default of 160 stays.
  settings().setDesktopPetSize(170);
  remove();
  settings().setTheme('dark');

  expect(settings()).toMatchObject({ fontSize: 20, desktopPetSize: 160 });
  expect(settings().systemPrompt).toHaveLength(8000);
  expect(onChange.mock.calls.map(([key, , time]) => [key, time])).toEqual([
    ['fontSize', NOW],
    ['systemPrompt', NOW],
  ]);
});

describe('loading', () => {
  // A record without `_schemaVersion` counts as version 1, where a font size of 14 is dropped and
  // the default of 16 applies. In version 3, a pet size of 240 is dropped only if it has no change
  // time, so the time of 1 is enough to keep it.
  test.each([
    {
      rule: 'drops the defaults of earlier versions',
      records: {
        ':guest': { fontSize: 14, theme: 'dark' },
        ':device': { _schemaVersion: 3, values: { desktopPetSize: 240 } },
      },
      expected: { fontSize: 16, theme: 'dark', desktopPetSize: 160 },
    },
    {
      rule: 'keeps what the user chose',
      records: { ':device': { _schemaVersion: 3, values: { desktopPetSize: 240 }, updatedAt: { desktopPetSize: 1 } } },
      expected: { desktopPetSize: 240 },
    },
    {
      rule: 'ignores invalid values and those of the other scope',
      records: { ':guest': { _schemaVersion: 3, values: { theme: 'pink', uiFont: 'lato', launchAtLogin: true } } },
      expected: { theme: 'system', uiFont: 'lato', launchAtLogin: false },
    },
    {
      rule: "keeps only the device's part of the old single record",
      records: { '': { launchAtLogin: true, theme: 'dark' }, ':account:someone': { theme: 'dark' } },
      expected: { launchAtLogin: true, theme: 'system' },
    },
  ])('$rule', ({ records, expected }) => {
    for (const [key, record] of Object.entries(records)) store(key, record);
    settings().hydrate();
    expect(settings()).toMatchObject(expected);
    const kept = Object.keys(localStorage).filter((key) => key.startsWith('quorvanel:app-settings'));
    expect(kept.filter((key) => !/:(device|guest)$/.test(key))).toEqual([]);
  });
});

describe('a change from another device', () => {
  test('wins unless the setting was changed here later', () => {
    settings().setTheme('light');
    expect(settings().applyRemoteSetting('theme', 'dark', NOW - 1)).toBe(false);
    // The local change has the time `NOW`. An equal time is not outdated, so a tie goes to the
    // other device.
    expect(settings().applyRemoteSetting('theme', 'dark', NOW)).toBe(true);
    expect(document.documentElement.dataset.theme).toBe('dark');
    expect(settings().applyRemoteSettingDelete('theme', NOW + 1)).toBe(true);
    expect(settings().theme).toBe('system');
    // The reading width belongs to the device, so it is refused whatever its time.
    expect(settings().applyRemoteSetting('webReadingWidth', 'wide', NOW)).toBe(false);
  });

  test('with a time ahead of this clock does not override a later change here', () => {
    settings().applyRemoteSetting('theme', 'dark', NOW + 60_000);
    // The clock still says `NOW`, but the new change gets `NOW + 60_001`, one more than the last
    // known time. The repeated remote change is therefore older and loses.
    settings().setTheme('light');
    expect(settings().applyRemoteSetting('theme', 'dark', NOW + 60_000)).toBe(false);
    expect(settings().theme).toBe('light');
  });

  test('is applied from a snapshot even if its other values are unknown or were changed here since', () => {
    const sentTimes = Object.fromEntries(
      settings()
        .getSyncedSnapshot()
        .map(({ key, updatedAt }) => [key, updatedAt]),
    );
    // This must differ from the current value, or no new change time would be set and the
    // snapshot's `true` would win.
    settings().setCompactMode(false);
    const snapshot = { theme: 'solarized', uiFont: 'lato', compactMode: true, launchAtLogin: true, unknown: 1 };
    expect(settings().applyRemoteSettingsSnapshot(snapshot, sentTimes)).toBe(true);
    expect(settings()).toMatchObject({ theme: 'system', uiFont: 'lato', compactMode: false, launchAtLogin: false });
  });

  test('is undone if a snapshot cannot be saved', () => {
    vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    // The theme is set first and put back when saving fails. It has no change time on either side,
    // which counts as 0 on both, so it does take part.
    expect(settings().applyRemoteSettingsSnapshot({ theme: 'dark' }, {})).toBe(false);
    expect(settings().theme).toBe('system');
  });
});

test('each account has its own synced settings, and all share those of the device', () => {
  switchSettingsAccount('first');
  settings().setTheme('dark');
  settings().setWebReadingWidth('wide');
  switchSettingsAccount('second');
  expect(settings()).toMatchObject({ theme: 'system', webReadingWidth: 'wide' });
  expect(document.documentElement.dataset.theme).not.toBe('dark');
  switchSettingsAccount('first');
  expect(settings().theme).toBe('dark');
  const scope = accountStorageScope('first');
  expect(scope && localStorage.getItem(accountStorageKey('quorvanel:app-settings', scope))).toContain('"theme":"dark"');
});

test('the window keeps the theme of the last run until the account is known', () => {
  const { dataset } = document.documentElement;
  dataset.theme = 'dark';
  startAppSettings();
  expect(dataset.theme).toBe('dark');
  // The guest is already selected, so nothing is loaded, but the theme is still applied: `system`,
  // which is light in this browser.
  switchSettingsAccount(null);
  expect(dataset.theme).toBe('light');
});

test('the host is sent a new size of the mascot', () => {
  const invoke = vi.fn().mockResolvedValue(undefined);
  window.desktopBridge = { invoke } as unknown as typeof window.desktopBridge;
  settings().setDesktopPetSize(180);
  expect(invoke).toHaveBeenCalledWith(
    'desktop-zibbo:update-preferences',
    expect.objectContaining({ size: 180, enabled: true }),
  );
});

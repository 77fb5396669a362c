/*
 * Runs the settings repository on the database of a test profile, and checks what a page can
 * change or see and what comes back for missing or damaged values.
 */
import { expect, test } from 'vitest';
import { openTestProfile } from './openTestProfile.testing';

const PROTECTED = ['cloudBoundAccountId', 'cloudBoundAuthority', 'work.browser-automation-consent.v1'];

test.each(PROTECTED)('pages cannot write, delete or list %s', (key) => {
  const { db, settings } = openTestProfile();
  // Inserted with SQL, because `set` throws for these keys.
  db.prepare("INSERT INTO app_settings VALUES (?, '\"first\"', '')").run(key);
  const attempts = [
    () => settings.set(key, 'mine'),
    () => settings.setMany({ theme: 'dark', [key]: 'mine' }),
    () => settings.delete(key),
    // An array with one element isn't equal to the key, but a statement could treat it as the key.
    () => settings.set([key] as never, 'mine'),
    () => settings.delete([key] as never),
  ];
  for (const attempt of attempts) expect(attempt).toThrow();
  expect(settings.get(key)).toBe('first');
  // `theme` is missing too, because `setMany` checks all keys before it stores the first one.
  expect(settings.getAll()).toEqual({});
});

test('values are returned as they were stored, and damaged ones as the fallback', () => {
  const { db, settings } = openTestProfile();
  settings.setMany({ list: [1, { a: null }], nothing: undefined });
  db.exec("INSERT INTO app_settings VALUES ('broken', '{', '')");
  expect(settings.get('list')).toEqual([1, { a: null }]);
  expect(settings.get('broken', 5)).toBe(5);
  expect(settings.get('missing', 5)).toBe(5);
  // Here the damaged text `{` comes back unparsed, and `undefined` was stored as JSON `null`.
  expect(settings.getAll()).toEqual({ broken: '{', list: [1, { a: null }], nothing: null });
});

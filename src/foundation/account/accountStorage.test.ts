/*
 * Pins down which URLs count as an origin, the exact text of a storage key, and the result of a
 * failed write.
 */
import { describe, expect, test } from 'vitest';
import { accountAuthority, accountOrigin, accountStorageKey, writeAccountStorage } from './accountStorage';

describe('accountOrigin', () => {
  // Spaces, capitals and a trailing slash are normalised; a path, query, user name or other scheme
  // gives null.
  test.each([
    [' HTTPS://Api.Example.com/ ', 'https://api.example.com'],
    ['http://127.0.0.1:8080', 'http://127.0.0.1:8080'],
    ['https://example.com/api', null],
    ['https://example.com/?v=1', null],
    ['https://user@example.com', null],
    ['file:///', null],
    ['', null],
  ])('of %j is %j', (url, origin) => {
    expect(accountOrigin(url)).toBe(origin);
  });
});

test('a colon in an account id is escaped in the storage key', () => {
  const authority = accountAuthority('https://auth.example', 'https://api.example') ?? '';
  // Only the authority and the account id are encoded, so the key's own colon stays, while 'a:b'
  // can't be mistaken for two parts.
  expect(accountStorageKey(' quorvanel:x ', { authority, accountId: 'a:b' })).toBe(
    'quorvanel:x:account-v1:https%3A%2F%2Fauth.example%00https%3A%2F%2Fapi.example:a%3Ab',
  );
});

test('writing returns false if the storage is full or there is no account', () => {
  const full = {
    setItem() {
      throw new DOMException('full', 'QuotaExceededError');
    },
  } as unknown as Storage;
  const scope = { authority: 'a', accountId: 'b' };
  expect(writeAccountStorage(full, 'key', scope, 'value')).toBe(false);
  // A null scope returns before the storage is touched.
  expect(writeAccountStorage(full, 'key', null, 'value')).toBe(false);
});

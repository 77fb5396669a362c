import { expect, test } from 'vitest';
import { deriveSessionStorageKey, getProfileAuthority } from './cloudEndpoints';

test.each([
  ['https://abc_1.auth.example.org', 'sb-abc_1-auth-token'],
  ['http://127.0.0.1:8080/', 'sb-127-auth-token'],
  ['https://abc.example.org/auth', undefined],
  ['https://abc.example.org/?a=b', undefined],
  ['https://me:secret@abc.example.org', undefined],
  ['ftp://abc.example.org', undefined],
  ['http://[::1]', undefined],
  ['', undefined],
])('the session of the backend "%s" is stored as %s', (url, key) => {
  expect(deriveSessionStorageKey(url)).toBe(key);
});

test('different spellings of the same endpoints have one authority, and other endpoints another', () => {
  const authority = getProfileAuthority('https://abc.example.org', 'https://api.example.org/x');
  expect(getProfileAuthority('HTTPS://ABC.example.org/', 'https://API.example.org/x//?a#b')).toBe(authority);
  expect(authority).toBe('supabase=https://abc.example.org\0api=https://api.example.org/x');
  expect(getProfileAuthority('https://abc.example.org', 'https://api.example.org/X')).not.toBe(authority);
  expect(() => getProfileAuthority('https://abc.example.org/auth', 'https://api.example.org')).toThrow(
    'AUTH_BACKEND_URL',
  );
});

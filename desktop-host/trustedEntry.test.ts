import { describe, expect, test } from 'vitest';
import { isTrustedEntryUrl, resolveDevServerUrl, resolveTrustedEntry } from './trustedEntry';

const ENTRY = 'quorvanel://app/index.html';

describe('resolveDevServerUrl', () => {
  test('ignores the URL in a packaged app, and normalises it otherwise', () => {
    expect(resolveDevServerUrl(true, 'http://localhost:5173')).toBeUndefined();
    expect(resolveDevServerUrl(false, '')).toBeUndefined();
    expect(resolveDevServerUrl(false, 'HTTP://localhost:5173')).toBe('http://localhost:5173/');
  });

  test('refuses other protocols', () => {
    expect(() => resolveDevServerUrl(false, 'file:///etc/passwd')).toThrow('Desktop development URL must use HTTP(S)');
  });
});

test.each(['quorvanel://app/other.html', 'quorvanel://app:80/index.html', 'quorvanel://me@app/index.html'])(
  'a packaged app refuses the entry %s',
  (entryUrl) => {
    expect(() => resolveTrustedEntry(undefined, entryUrl)).toThrow('must be quorvanel://app/index.html');
  },
);

describe('isTrustedEntryUrl', () => {
  test.each([
    [`${ENTRY}?window=quick-ask#top`, true],
    ['quorvanel://app', false],
    ['quorvanel://app/assets/index.html', false],
    ['quorvanel://app.evil/index.html', false],
    ['blob:quorvanel://app/index.html', false],
    ['https://app/index.html', false],
    ['not a url', false],
  ])('packaged: %s → %s', (url, trusted) => {
    expect(isTrustedEntryUrl(url, resolveTrustedEntry(undefined, ENTRY))).toBe(trusted);
  });

  test.each([
    ['http://localhost:5173/any/path?query', true],
    ['http://localhost:5174/', false],
    ['https://localhost:5173/', false],
    // Has the server's origin, but its content may come from any script.
    ['blob:http://localhost:5173/0a1b', false],
  ])('development: %s → %s', (url, trusted) => {
    expect(isTrustedEntryUrl(url, resolveTrustedEntry('http://localhost:5173', ENTRY))).toBe(trusted);
  });
});

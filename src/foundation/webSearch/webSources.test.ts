/*
 * Tests how a display domain is found in incomplete URLs, and which icon URLs are offered.
 */
import { expect, test } from 'vitest';
import { domainFromUrl, faviconCandidates } from './webSources';

// "example.com:8080/a" parses as a scheme without a host, so the text is split instead, which
// keeps the port. "///" has no host and is returned unchanged.
test.each([
  ['https://www.example.com/a', 'example.com'],
  ['www.example.com/a?b#c', 'example.com'],
  ['example.com:8080/a', 'example.com:8080'],
  ['///', '///'],
])('domainFromUrl of %j is %j', (url, domain) => {
  expect(domainFromUrl(url)).toBe(domain);
});

test('an icon URL is tried before the icon services only if it uses HTTPS', () => {
  expect(faviconCandidates('example.com', 'https://example.com/i.png')[0]).toBe('https://example.com/i.png');
  expect(faviconCandidates('example.com', 'http://example.com/i.png')).toHaveLength(2);
});

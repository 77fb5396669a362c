/*
 * Checks platform detection from user agents, and links that are opened before their URL is known.
 * Both read browser globals when called, so stubs are enough.
 */
import { describe, expect, test, vi } from 'vitest';
import { detectPlatform, openLinkLater } from './runtime';

// The order of the checks matters: the iPhone's text also contains "Mac", Android's contains
// "Linux", and "Darwin" contains "win".
test.each([
  { userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X)', platform: 'ios' },
  { userAgent: 'Mozilla/5.0 (Linux; Android 15)', platform: 'android' },
  { userAgent: 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Darwin', platform: 'mac' },
  { userAgent: 'Mozilla/5.0 (X11; FreeBSD amd64)', platform: 'unknown' },
])('$userAgent runs on $platform', ({ userAgent, platform }) => {
  vi.stubGlobal('navigator', { userAgent });
  expect(detectPlatform()).toBe(platform);
});

describe('a link whose URL is known only later', () => {
  // The fake page has no `desktopBridge`, so the code takes the path of the web build.
  const openPage = (blankWindow: object | null) => {
    const page = { open: vi.fn(() => blankWindow), location: { href: 'here' } };
    vi.stubGlobal('window', page);
    return page;
  };

  test('opens in the window reserved for it, or closes that window', () => {
    const blankWindow = { opener: 'page', closed: false, close: vi.fn(), location: { href: '' } };
    const page = openPage(blankWindow);
    openLinkLater()('https://example.com/');
    expect(blankWindow).toMatchObject({ opener: null, location: { href: 'https://example.com/' } });
    // A second link gets the same fake window, and null cancels it: the window closes and the page
    // stays where it was.
    openLinkLater()(null);
    expect(blankWindow.close).toHaveBeenCalledTimes(1);
    expect(page.location.href).toBe('here');
  });

  test('opens in the page itself if the browser blocks new windows', () => {
    // `window.open` returns null when a popup is blocked.
    const page = openPage(null);
    openLinkLater()('https://example.com/');
    expect(page.location.href).toBe('https://example.com/');
  });
});

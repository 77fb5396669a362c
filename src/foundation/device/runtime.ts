export type Platform = 'ios' | 'android' | 'mac' | 'windows' | 'linux' | 'unknown';

export const DESKTOP_POINTER_MEDIA_QUERY = '(min-width: 769px) and (hover: hover) and (pointer: fine)';

/** Returns true if the page runs in the desktop app, which provides `window.desktopBridge`. */
export function isDesktopApp(): boolean {
  return typeof window !== 'undefined' && window.desktopBridge !== undefined;
}

export function isWebBuild(): boolean {
  return !isDesktopApp();
}

export function detectPlatform(): Platform {
  const userAgent = typeof navigator === 'undefined' ? '' : navigator.userAgent.toLowerCase();
  // Phones first: the user agent of an iPhone also contains "Mac", and that of Android also "Linux".
  if (/iphone|ipad|ipod/.test(userAgent)) return 'ios';
  if (userAgent.includes('android')) return 'android';
  if (userAgent.includes('mac')) return 'mac';
  if (userAgent.includes('win')) return 'windows';
  if (userAgent.includes('linux')) return 'linux';
  return 'unknown';
}

export function isMobilePlatform(platform: Platform = detectPlatform()): boolean {
  return platform === 'ios' || platform === 'android';
}

export function isChatAppShell(): boolean {
  return typeof document !== 'undefined' && document.documentElement.dataset.appShell === 'chat';
}

/** Returns whether the chat app has the screen and the pointer of a desktop machine. */
export function isDesktopPointerShell(): boolean {
  if (typeof window === 'undefined' || !window.matchMedia) return false;
  return isChatAppShell() && window.matchMedia(DESKTOP_POINTER_MEDIA_QUERY).matches;
}

export function openExternalLink(url: string): void {
  window.open(url, '_blank', 'noopener,noreferrer');
}

/**
 * For a link whose URL is known only after a wait. Browsers allow a new window only during the user's gesture, so the
 * web build opens a blank one at once. Call the returned function with the URL, or with null to cancel.
 */
export function openLinkLater(): (url: string | null) => void {
  if (isDesktopApp()) {
    return (url) => {
      if (url) openExternalLink(url);
    };
  }
  const blankWindow = window.open('', '_blank');
  if (blankWindow) blankWindow.opener = null;
  return (url) => {
    if (!url) blankWindow?.close();
    else if (blankWindow && !blankWindow.closed) blankWindow.location.href = url;
    else window.location.href = url;
  };
}

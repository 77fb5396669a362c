/*
 * Derives the size of replies from the stored setting, the shell and the pointer. The hooks render
 * again when the setting or the media query changes, whereas the shell and app checks are simply
 * read during each render. The arithmetic is a pure function that needs no browser.
 */
import { useEffect, useState } from 'react';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import {
  DESKTOP_POINTER_MEDIA_QUERY,
  isChatAppShell,
  isDesktopApp,
  isDesktopPointerShell,
} from '../../foundation/device/runtime';

/** Returns the font size of replies in whole pixels. */
export function useMessageFontSize(): number {
  const fontSize = useAppSettingsStore((state) => state.fontSize);
  const pointerPreciseDesktop = usePrecisePointerDesktop();
  return scaleMessageFontSize(fontSize, {
    convergedShell: isChatAppShell(),
    pointerPreciseDesktop,
    desktopApp: isDesktopApp(),
  });
}

/** Returns true in the chat app shell while the screen is wide and the pointer is precise. */
export function usePrecisePointerDesktop(): boolean {
  const [matches, setMatches] = useState(isDesktopPointerShell);

  useEffect(() => {
    if (!isChatAppShell()) return;
    const query = window.matchMedia(DESKTOP_POINTER_MEDIA_QUERY);
    const update = () => setMatches(query.matches);
    // Catches a change between the first render and this effect, which no event would report.
    update();
    query.addEventListener('change', update);
    return () => query.removeEventListener('change', update);
  }, []);

  return matches;
}

/**
 * A setting of 16 gives 14 without a precise pointer, 15 in the desktop app and 16 otherwise.
 * Outside the chat app shell the setting is returned unrounded.
 */
export function scaleMessageFontSize(
  size: number,
  flags: { convergedShell: boolean; pointerPreciseDesktop: boolean; desktopApp: boolean },
): number {
  if (!flags.convergedShell) return size;
  if (!flags.pointerPreciseDesktop) return Math.round(size * 0.875);
  return Math.round(size * (flags.desktopApp ? 0.9375 : 1));
}

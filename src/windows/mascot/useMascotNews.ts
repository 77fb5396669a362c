/*
 * Keeps the newest activity and layout that reach this window over the bridge. Pushed messages and
 * the two initial requests pass through the same parsers and the same revision check, so they may
 * arrive in any order. The locale inside the activity is passed on to the app's locale store.
 */
import { useEffect, useState } from 'react';
import type { DesktopZibboLayout, MascotActivity } from '../../../common/bridge/bridgeTypes';
import {
  DEFAULT_MASCOT_SIZE,
  parseDesktopZibboActivityState,
  parseDesktopZibboLayout,
} from '../../../common/mascotMessages';
import { setLocale } from '../../i18n/localeStore';

/** Returns the activity and the layout that the host sent last. Ignores invalid and outdated ones. */
export function useMascotNews(): { activity: MascotActivity | null; layout: DesktopZibboLayout } {
  const [activity, setActivity] = useState<MascotActivity | null>(null);
  const [layout, setLayout] = useState<DesktopZibboLayout>({
    petOffsetX: 0,
    petSize: DEFAULT_MASCOT_SIZE,
    revision: -1,
  });

  useEffect(() => {
    const bridge = window.desktopZibboAPI;
    if (!bridge) return;
    const takeActivity = (told: unknown) => setActivity((last) => newer(last, parseDesktopZibboActivityState(told)));
    const takeLayout = (told: unknown) => setLayout((last) => newer(last, parseDesktopZibboLayout(told)));
    // Subscribes before asking for the current values, so nothing sent in between is missed. If a
    // push overtakes an answer, the answer has the lower revision and is dropped.
    const unsubscribes = [bridge.onActivity(takeActivity), bridge.onLayout(takeLayout)];
    bridge.getActivity().then(takeActivity, () => {});
    bridge.getLayout().then(takeLayout, () => {});
    return () => {
      for (const unsubscribe of unsubscribes) unsubscribe();
    };
  }, []);

  const locale = activity?.locale;
  useEffect(() => {
    if (locale) setLocale(locale);
  }, [locale]);

  return { activity, layout };
}

/**
 * An equal revision keeps the old object, so React has nothing to render. Revision 0 beats both
 * null and the initial layout, which count as -1.
 */
function newer<News extends { revision: number } | null>(last: News, next: NonNullable<News> | null): News {
  return next && next.revision > (last?.revision ?? -1) ? next : last;
}

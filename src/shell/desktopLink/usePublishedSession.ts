/*
 * While the user is signed in, a change of the models, theme, font or language sends a whole new
 * snapshot over the desktop bridge. The store selectors and the locale trigger the effect, and a
 * ref remembers whether the last snapshot was a signed-in one. A page without the bridge sends
 * nothing.
 */
import { useEffect, useRef } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { getUsableTextModels } from '../../chat/models/modelAccess';
import { useModelsStore } from '../../chat/models/modelsStore';
import { SIGNED_OUT_SNAPSHOT } from '../../foundation/account/userStore';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import { buildSessionSnapshot } from './buildSessionSnapshot';

/** Sends the popups the account, its models and the look of the app, from the first sign-in until the sign-out. */
export function usePublishedSession(isSignedIn: boolean): void {
  const catalog = useModelsStore((state) => state.catalog);
  const pinnedModelIds = useModelsStore((state) => state.pinnedModelIds);
  const providerConfigs = useModelsStore((state) => state.providerConfigs);
  const currentModel = useChatStore((state) => state.currentModel);
  const theme = useAppSettingsStore((state) => state.theme);
  const uiFont = useAppSettingsStore((state) => state.uiFont);
  const { locale } = useLocale();
  const isPublished = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: which models are usable follows from the providers
  useEffect(() => {
    // Signed out with nothing published, there is nothing to take back. If `isSignedIn` goes
    // false, true, false and a store then changes, the effect sends nothing, a session,
    // `SIGNED_OUT_SNAPSHOT`, and nothing again.
    if (!window.desktopBridge || (!isSignedIn && !isPublished.current)) return;
    isPublished.current = isSignedIn;
    const snapshot = isSignedIn
      ? buildSessionSnapshot({
          catalog,
          usableTextModels: getUsableTextModels(),
          pinnedModelIds,
          currentModel,
          look: { theme, uiFont, locale },
        })
      : SIGNED_OUT_SNAPSHOT;
    window.desktopBridge.invoke('desktop-session:update', snapshot).catch((error: unknown) => {
      console.error('[desktop] Failed to update Quick Ask session gate:', error);
    });
  }, [isSignedIn, catalog, pinnedModelIds, providerConfigs, currentModel, theme, uiFont, locale]);
}

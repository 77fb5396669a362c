import { useEffect } from 'react';
import { isDesktopZibboSize, parseDesktopZibboActivityTarget } from '../../../common/mascotMessages';
import { useChatStore } from '../../chat/chatStore';
import { revealChat } from '../../chat/revealChat';
import { introduceMascot } from '../../foundation/appSettings/appSettingsEffects';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { isCurrentMascotActivityTurn, refreshMascotActivity } from '../../foundation/mascotActivity';
import { useLocale } from '../../i18n/localeStore';
import { openSettings } from '../../places/openSettings';

/** Sends the mascot its preferences, and handles what the user does with it. */
export function useMascotBridge(isChatOpen: boolean): void {
  const { locale } = useLocale();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the preferences include the language
  useEffect(() => {
    introduceMascot(useAppSettingsStore.getState());
  }, [locale]);

  useEffect(() => {
    const bridge = window.desktopBridge;
    if (!bridge) return;
    const { setDesktopPetEnabled, setDesktopPetSize } = useAppSettingsStore.getState();
    const unsubscribes = [
      bridge.on('desktop-zibbo:enabled-changed', setDesktopPetEnabled),
      bridge.on('desktop-zibbo:size-changed', (size) => {
        if (isDesktopZibboSize(size)) setDesktopPetSize(size);
      }),
      bridge.on('desktop-zibbo:refresh-chat-activity', refreshMascotActivity),
      bridge.on('desktop-zibbo:stop-chat-activity', (activity) => {
        const target = parseDesktopZibboActivityTarget(activity);
        if (!target || !isCurrentMascotActivityTurn(target.conversationId, target.turnId)) return;
        useChatStore.getState().stopStreaming(target.conversationId);
      }),
    ];
    return () => {
      for (const unsubscribe of unsubscribes) unsubscribe();
    };
  }, []);

  useEffect(() => {
    if (!isChatOpen) return;
    // The user may have clicked an activity of the mascot before the chat was open.
    openPendingMascotActivity();
    const unsubscribes = [
      window.desktopBridge?.on('desktop-zibbo:open-activity', openPendingMascotActivity),
      window.desktopBridge?.on('desktop-zibbo:open-settings', () => openSettings('pet')),
    ];
    return () => {
      for (const unsubscribe of unsubscribes) unsubscribe?.();
    };
  }, [isChatOpen]);
}

/** Shows the conversation whose activity the user clicked on the mascot. */
async function openPendingMascotActivity(): Promise<void> {
  const pending = await window.desktopBridge?.invoke('desktop-zibbo:consume-pending-activity').catch(() => null);
  const target = parseDesktopZibboActivityTarget(pending);
  if (!target) return;
  revealChat();
  useChatStore.getState().selectConversation(target.conversationId);
}

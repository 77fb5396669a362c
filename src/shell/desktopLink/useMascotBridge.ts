import { useEffect } from 'react';
import { isDesktopZibboSize, parseDesktopZibboActivityTarget } from '../../../common/mascotMessages';
import { useChatStore } from '../../chat/chatStore';
import { revealChat } from '../../chat/revealChat';
import { introduceMascot } from '../../foundation/appSettings/appSettingsEffects';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { isCurrentMascotActivityTurn, refreshMascotActivity } from '../../foundation/mascotActivity';
import { useLocale } from '../../i18n/localeStore';
import { openSettings } from '../../places/openSettings';

/** Longer than a start usually takes. The language of the tray menu is sent with the mascot's preferences. */
const START_LIMIT_MS = 2000;

/** Sends the mascot its preferences, and handles what the user does with it. */
export function useMascotBridge({ isStarting, isChatOpen }: { isStarting: boolean; isChatOpen: boolean }): void {
  const { locale } = useLocale();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the preferences include the language
  useEffect(() => {
    // After the start: while the browser opens the mascot's window, it passes on no requests to the host, and the start
    // would wait for its data.
    const introduce = () => void introduceMascot(useAppSettingsStore.getState());
    const timer = setTimeout(introduce, isStarting ? START_LIMIT_MS : 0);
    return () => clearTimeout(timer);
  }, [locale, isStarting]);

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
